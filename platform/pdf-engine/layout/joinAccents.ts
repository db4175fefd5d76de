import { sortBy, sortedIndex } from 'lodash-es'
import { centerX, centerY } from './boxes'
import { isSmallBeside, riseOver } from './markLooks'
import type { Glyph } from './readGlyphs'

/** Signs that may be printed over a letter, each with the accent that it is then. Typewriter fonts have ^ and ~ for two. */
const ACCENTS = new Map(
  Object.entries({
    '`': '\u0300',
    '´': '\u0301',
    ˆ: '\u0302',
    '^': '\u0302',
    '˜': '\u0303',
    '~': '\u0303',
    '¯': '\u0304',
    '˘': '\u0306',
    '˙': '\u0307',
    '¨': '\u0308',
    '˚': '\u030a',
    '˝': '\u030b',
    ˇ: '\u030c',
    '¸': '\u0327',
    '˛': '\u0328',
  }),
)
/** An accent stands in the place of the dot. */
const DOTTED = new Map([
  ['ı', 'i'],
  ['ȷ', 'j'],
])

// In em.
/** How far an accent may stand from the middle of its letter: in italics a little further on. The next letter is twice as far. */
const MAX_OFFSET = 0.15
/** An ogonek hangs at its letter's right foot. */
const MAX_OFFSET_AT_FOOT = 0.35
/** Over a capital it is lifted, over some small letters lowered a little. */
const RISE = { from: -0.1, to: 0.35 }

const isSign = ({ text, nameless }: Glyph) => ACCENTS.has(text) && !nameless
const isLetter = ({ text, nameless }: Glyph) => /[\p{Lu}\p{Ll}]/u.test(text) && !nameless
const middleOf = ({ box }: Glyph) => centerX(box)

/** How far along its line a sign stands from the middle of a letter. */
function offsetFrom({ box, angle }: Glyph, sign: Glyph): number {
  const [x, y] = [centerX(sign.box) - centerX(box), centerY(sign.box) - centerY(box)]
  return Math.abs(x * Math.cos(angle) + y * Math.sin(angle))
}

function isOver(letter: Glyph, sign: Glyph): boolean {
  const { fontSize, direction, isInvisible } = letter
  // on a page full of accents, this leaves out nearly all others
  if (Math.abs(sign.y - letter.y) > fontSize) return false
  if (sign.direction !== direction || sign.isInvisible !== isInvisible || isSmallBeside(letter, sign)) return false
  const rise = riseOver(letter, sign) / fontSize
  const maxOffset = sign.text === '˛' ? MAX_OFFSET_AT_FOOT : MAX_OFFSET
  return rise > RISE.from && rise < RISE.to && offsetFrom(letter, sign) < maxOffset * fontSize
}

/**
 * The letter over which each of some signs is printed, if there is one. Beside an ogonek a narrow letter may be nearer, but
 * there is none with that accent.
 */
function findLetters(signs: readonly Glyph[], glyphs: readonly Glyph[]): Map<Glyph, Glyph> {
  // PDFium may have an accent far from its letter, since it sorts the texts of a line from the left
  const sorted = sortBy(signs, middleOf)
  const middles = sorted.map(middleOf)
  const letters = new Map<Glyph, Glyph>()
  for (const glyph of glyphs) {
    const [middle, reach] = [middleOf(glyph), RISE.to * glyph.fontSize]
    for (let at = sortedIndex(middles, middle - reach); middles[at] < middle + reach; at++) {
      const sign = sorted[at]
      if (!isOver(glyph, sign) || !isLetter(glyph) || !compose(glyph.text, ACCENTS.get(sign.text))) continue
      const known = letters.get(sign)
      if (!known || offsetFrom(glyph, sign) < offsetFrom(known, sign)) letters.set(sign, glyph)
    }
  }
  return letters
}

/** The one character that a letter and an accent make, if there is one. */
function compose(letter: string, accent = ''): string | undefined {
  const composed = ((DOTTED.get(letter) ?? letter) + accent).normalize('NFC')
  return composed.length === 1 ? composed : undefined
}

/**
 * Some typesetting programs print an accent and its letter as two characters, one over the other. A reader sees one, which
 * stands in the letter's place.
 */
export function joinAccents(glyphs: Glyph[]): Glyph[] {
  const signs = glyphs.filter(isSign)
  if (signs.length === 0) return glyphs
  const joined = new Set<Glyph>()
  for (const [sign, letter] of findLetters(signs, glyphs)) {
    const text = compose(letter.text, ACCENTS.get(sign.text))
    if (!text) continue
    letter.text = text
    joined.add(sign)
  }
  return glyphs.filter((glyph, index) => {
    // what PDFium has before this one stands between it and the accent
    if (joined.has(glyphs[index - 1])) glyph.preceding = 'inferredBreak'
    return !joined.has(glyph)
  })
}
