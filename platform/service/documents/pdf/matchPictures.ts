import { type PictureLook, shrink } from '@platform/pdf-engine/layout/whole-page/PictureLook'

/**
 * Of 255: how much the averages of small squares may differ. Tuned on signatures, stamps, logos, photos and pasted pages:
 * office programs and browsers change them by up to 44 when they save a picture with loss or with fewer pixels, another
 * digit or colour by 51 or more as long as a person can read it.
 */
const TOLERANCE = 47
/** In pixels. Pictures that differ in so few of them differ anyway. */
const ROUGH = 8

/** Whether no square of two by two pixels differs, wherever it begins. */
function areAlike(a: PictureLook, b: PictureLook): boolean {
  const [width, height] = [Math.min(a.width, b.width), Math.min(a.height, b.height)]
  const [{ colors }, { colors: others }] = [shrink(a, width, height), shrink(b, width, height)]
  const [right, below] = [3, 3 * width]
  for (let y = 0; y < height - 1; y++) {
    for (let at = y * below; at < (y + 1) * below - right; at++) {
      const difference =
        colors[at] -
        others[at] +
        colors[at + right] -
        others[at + right] +
        colors[at + below] -
        others[at + below] +
        colors[at + below + right] -
        others[at + below + right]
      if (Math.abs(difference) > 4 * TOLERANCE) return false
    }
  }
  return true
}

/** Whether they have the same proportions, as far as whole pixels can tell. */
function haveSameShape(a: PictureLook, b: PictureLook): boolean {
  const [small, large] = a.width < b.width ? [a, b] : [b, a]
  return Math.abs((large.height * small.width) / large.width - small.height) <= 1 + 0.01 * small.height
}

/** For each picture the first one that a reader would take for the same, which may be itself. */
export function matchPictures(looks: ReadonlyMap<string, PictureLook>): Map<string, string> {
  const known: { hash: string; look: PictureLook; rough: PictureLook }[] = []
  const names = new Map<string, string>()
  for (const [hash, look] of looks) {
    const rough = shrink(look, Math.min(ROUGH, look.width), Math.min(ROUGH, look.height))
    const same = known.find(
      (other) => haveSameShape(look, other.look) && areAlike(rough, other.rough) && areAlike(look, other.look),
    )
    names.set(hash, same?.hash ?? hash)
    if (!same) known.push({ hash, look, rough })
  }
  return names
}
