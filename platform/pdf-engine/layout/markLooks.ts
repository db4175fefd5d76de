import { centerX, heightOf, toReadingFrame, widthOf } from './boxes'
import type { Box, CharLook } from './PageLayout'
import type { Glyph } from './readGlyphs'

// In em.
/** Between these heights above the baseline a line strikes a character out; an underline lies below it. */
const STRIKE = { from: 0.12, to: 0.55 }
/** Some programs lower an index by no more than 0.08. */
const MIN_SHIFT = 0.07
/** An exponent or an index is set smaller than this share of the text that it belongs to. */
export const SMALL = 0.9

export const isSmallBeside = (base: Glyph, glyph: Glyph) => glyph.fontSize < SMALL * base.fontSize

/** How far a glyph's baseline lies above another's. */
export const riseOver = (base: Glyph, glyph: Glyph) =>
  (glyph.x - base.x) * Math.sin(base.angle) - (glyph.y - base.y) * Math.cos(base.angle)

const isDigit = ({ text }: Glyph) => text >= '0' && text <= '9'

/** For each glyph of a line whether it is struck out, raised or lowered. `strikes` are in the reading frame. */
export function markLooks(glyphs: readonly Glyph[], lineBox: Box, strikes: readonly Box[]): (CharLook[] | undefined)[] {
  const crossing = strikes.filter(
    (line) => line[1] > lineBox[1] && line[3] < lineBox[3] && widthOf(line) > heightOf(line),
  )
  const largest = glyphs.reduce((size, { fontSize }) => Math.max(size, fontSize), 0)
  /** The latest glyph that stands on the line's own baseline. */
  let base = glyphs.find(({ fontSize }) => fontSize >= SMALL * largest) ?? glyphs[0]

  return glyphs.map((glyph) => {
    let looks: CharLook[] | undefined
    const rise = riseOver(base, glyph) / base.fontSize
    const mayShift = isSmallBeside(base, glyph) || (isDigit(base) && isDigit(glyph) && glyph.preceding === 'nothing')
    if (mayShift && Math.abs(rise) > MIN_SHIFT) looks = [rise > 0 ? 'raised' : 'lowered']
    else base = glyph
    return crossing.some((line) => strikesOut(line, glyph)) ? ['struck', ...(looks ?? [])] : looks
  })
}

function strikesOut([from, y, to]: Box, glyph: Glyph): boolean {
  const x = centerX(toReadingFrame(glyph.box, glyph.direction))
  const [, baseline] = toReadingFrame([glyph.x, glyph.y, glyph.x, glyph.y], glyph.direction)
  const height = (baseline - y) / glyph.fontSize
  return from < x && to > x && height > STRIKE.from && height < STRIKE.to
}
