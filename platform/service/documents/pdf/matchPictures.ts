import { type PictureLook, shrink } from '@platform/pdf-engine/layout/whole-page/PictureLook'

/**
 * Of 255: how much the averages of small squares may differ. Tuned on signatures, stamps, logos, photos and pasted pages,
 * as office programs and browsers print them: saved with loss, their brightness differs by up to 12 and their colour by 26;
 * another digit makes 68, and a logo in another colour 41. With fewer pixels, text that can still be read differs by 29.
 */
const TOLERANCE = { brightness: 20, resized: 30, color: 34 }
/** In pixels, for a first look: what differs in so few of them differs anyway. */
const ROUGH = 8

/** Whether no square of two by two pixels differs, once the larger picture has been shrunk to the size of the other. */
function haveSameSquares(a: PictureLook, b: PictureLook, tolerance: number): boolean {
  const [width, height] = [Math.min(a.width, b.width), Math.min(a.height, b.height)]
  const [{ colors }, { colors: others }] = [shrink(a, width, height), shrink(b, width, height)]
  const below = 3 * width
  const differenceAt = (at: number) => colors[at] - others[at]
  for (let y = 0; y < height - 1; y++) {
    for (let at = y * below; at < (y + 1) * below - 3; at++) {
      const sum = differenceAt(at) + differenceAt(at + 3) + differenceAt(at + below) + differenceAt(at + below + 3)
      if (Math.abs(sum) > 4 * tolerance) return false
    }
  }
  return true
}

/** Whether they have the same proportions, as far as whole pixels can tell. */
function haveSameShape(a: PictureLook, b: PictureLook): boolean {
  const [small, large] = a.width < b.width ? [a, b] : [b, a]
  return Math.abs((large.height * small.width) / large.width - small.height) <= 1 + 0.01 * small.height
}

/** The same in grey: saving with loss keeps the brightness of each pixel, but only rough colours. */
function toGrey({ width, height, colors }: PictureLook): PictureLook {
  const grey = new Uint8Array(colors.length)
  for (let at = 0; at < grey.length; at += 3)
    grey.fill(0.11 * colors[at] + 0.59 * colors[at + 1] + 0.3 * colors[at + 2], at, at + 3)
  return { width, height, colors: grey }
}

const toHalf = (look: PictureLook) => shrink(look, Math.ceil(look.width / 2), Math.ceil(look.height / 2))

function areAlike(a: PictureLook, b: PictureLook): boolean {
  const isResized = a.width !== b.width || a.height !== b.height
  return (
    haveSameSquares(toHalf(a), toHalf(b), TOLERANCE.color) &&
    haveSameSquares(toGrey(a), toGrey(b), isResized ? TOLERANCE.resized : TOLERANCE.brightness)
  )
}

/** For each picture the first one that a reader would take for the same, which may be itself. */
export function matchPictures(looks: ReadonlyMap<string, PictureLook>): Map<string, string> {
  const known: { hash: string; look: PictureLook; rough: PictureLook }[] = []
  const names = new Map<string, string>()
  for (const [hash, look] of looks) {
    const rough = shrink(look, Math.min(ROUGH, look.width), Math.min(ROUGH, look.height))
    const same = known.find(
      (other) =>
        haveSameShape(look, other.look) &&
        haveSameSquares(rough, other.rough, TOLERANCE.color) &&
        areAlike(look, other.look),
    )
    names.set(hash, same?.hash ?? hash)
    if (!same) known.push({ hash, look, rough })
  }
  return names
}
