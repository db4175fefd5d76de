import { toIdeograph } from '@platform/pdf-engine/layout/toIdeograph'

/** The first of each row stands for all. Fonts draw them with one glyph, or so alike that nobody can tell. */
const ROWS = [
  ...['-‐‑', '–‒', '—―', '…⋯', '·•‧', '～〜', '／∕', '〈\u2329', '〉\u232a', '户戶戸', ';\u037e'],
  // Word prints the bullets of a list as the sign of the same shape in another size
  ...['●⚫', '○⚪', '■◼⬛', '□◻⬜', '◆⬥', '◇⬦'],
]
/** Who copies a text from a PDF may get these for two letters or three. */
const LIGATURES = [...'\ufb00\ufb01\ufb02\ufb03\ufb04\ufb05\ufb06']
const READ_AS = new Map([
  ...ROWS.flatMap(([first, ...others]) => others.map((other): [string, string] => [other, first])),
  ...LIGATURES.map((ligature): [string, string] => [ligature, ligature.normalize('NFKC')]),
])
const ACCENTS = '\u0300-\u036f'
/** Or these for ideographs. */
const RADICALS = '\u2e80-\u2fdf'
const ANY = new RegExp(`[${ACCENTS}${RADICALS}${[...READ_AS.keys()].join('')}]`)

/** A program that saves a document again may spell a character as another of the same looks, or its accent apart. */
export function joinLookAlikes(text: string): string {
  if (!ANY.test(text)) return text
  return [...text.normalize('NFC')].map((char) => READ_AS.get(char) ?? toIdeograph(char)).join('')
}
