import { toIdeograph } from '@platform/pdf-engine/layout/toIdeograph'

/** The first of each row stands for all. Fonts draw them with one glyph, or so alike that nobody can tell. */
const ROWS = [
  ...['-‐‑', '–‒', '—―', '…⋯', '·•‧', '～〜', '／∕', '〈\u2329', '〉\u232a', '户戶戸'],
  // Word prints the bullets of a list as the sign of the same shape in another size
  ...['●⚫', '○⚪', '■◼⬛', '□◻⬜', '◆⬥', '◇⬦'],
]
const FIRST_OF_ROW = new Map(ROWS.flatMap(([first, ...others]) => others.map((other) => [other, first])))
const ACCENTS = '\u0300-\u036f'
/** Who copies a text from a PDF may get these for ideographs. */
const RADICALS = '\u2e80-\u2fdf'
const ANY = new RegExp(`[${ACCENTS}${RADICALS}${[...FIRST_OF_ROW.keys()].join('')}]`)

/** A program that saves a document again may spell a character as another of the same looks, or its accent apart. */
export function joinLookAlikes(text: string): string {
  if (!ANY.test(text)) return text
  return [...text.normalize('NFC')].map((char) => FIRST_OF_ROW.get(char) ?? toIdeograph(char)).join('')
}
