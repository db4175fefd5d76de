import { CHINESE_NUMBER } from '@/base/values/chineseNumber'
import { FILLER, SOFT_HYPHEN, TEXT_STYLES, type Token } from './Token'

/** Text in one look. With a `hash` it is one token, whatever its text: a picture, a chart. */
export interface TextRun extends Pick<Token, 'text' | 'styles' | 'hash' | 'isFloating'> {}

export const LETTER = String.raw`[\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}\p{M}]`
/** Sign, separators and percent sign belong to the number: they must never pass as mere punctuation. */
const NUMBER = String.raw`[-−+]?\p{Nd}+(?:[.,:．/]\p{Nd}+)*[%％‰]?`
/** Typesetters may put these where a line breaks, or where none may. */
const OTHER_HYPHENS = /[\u2010\u2011]/g
const TOKEN = new RegExp(
  String.raw`${FILLER}|${NUMBER}|${CHINESE_NUMBER}|${LETTER}+(?:[-${SOFT_HYPHEN}]${LETTER}+)*|\S々*`,
  'gu',
)

export const withPlainHyphens = (text: string) => text.replace(OTHER_HYPHENS, '-')

/** A word goes on from one run into the next of the same look. */
function joinAlike(runs: readonly TextRun[]): TextRun[] {
  const joined: TextRun[] = []
  for (const { text, styles: given, hash, isFloating } of runs) {
    const styles = given?.length ? TEXT_STYLES.filter((style) => given.includes(style)) : undefined
    const last = joined.at(-1)
    if (last && last.hash === undefined && hash === undefined && `${last.styles}` === `${styles}`) last.text += text
    else joined.push({ text, styles, hash, isFloating })
  }
  return joined
}

/** Cuts runs into tokens. `placeOf` tells where a stretch of the runs' joined text stands. */
export function tokenize(
  runs: readonly TextRun[],
  placeOf: (from: number, to: number) => Pick<Token, 'chars' | 'node'>,
): Token[] {
  const whole = runs.map(({ text }) => text).join('')
  const tokens: Token[] = []
  let start = 0
  for (const run of joinAlike(runs)) {
    const own = run.hash === undefined ? withPlainHyphens(run.text) : run.text
    let end = 0
    for (const text of run.hash === undefined ? (own.match(TOKEN) ?? []) : [own]) {
      const index = own.indexOf(text, end)
      end = index + text.length
      const from = start + index
      const { chars, node } = placeOf(from, from + text.length)
      const spaceBefore = from === 0 || whole[from - 1].trim() === ''
      tokens.push({ text, spaceBefore, styles: run.styles, hash: run.hash, isFloating: run.isFloating, chars, node })
    }
    start += run.text.length
  }
  return tokens
}

/** The tokens of one node of a document that is shown as HTML. The runs are its text from `offset` on. */
export const tokenizeNode = (id: number, runs: readonly TextRun[], offset = 0) =>
  tokenize(runs, (from, to) => ({ chars: [], node: { id, from: offset + from, to: offset + to } }))
