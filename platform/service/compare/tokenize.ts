import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'

export interface PlacedLine {
  page: number
  line: LayoutLine
}

export interface PlacedChar extends PlacedLine {
  box: Box
}

/** The smallest thing that is marked: a number, a word, or one character of a script without word gaps. */
export interface Token {
  text: string
  spaceBefore: boolean
  chars: PlacedChar[]
}

/** Stands for a hyphen at a line's end, which may be part of the word or only of the typesetting. */
export const SOFT_HYPHEN = '\u00ad'

const LETTER = String.raw`[\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}\p{M}]`
/** Sign, separators and percent sign belong to the number: they must never pass as mere punctuation. */
const NUMBER = String.raw`[-−+]?\p{Nd}+(?:[.,:．/]\p{Nd}+)*[%％‰]?`
const CHINESE_NUMBER = '[零〇一二三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟]+'
const TOKEN = new RegExp(String.raw`${NUMBER}|${CHINESE_NUMBER}|${LETTER}+(?:[-${SOFT_HYPHEN}]${LETTER}+)*|\S`, 'gu')
const SPACED_END = /[!-~\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}]$/u
const BROKEN_WORD = new RegExp(`${LETTER}-$`, 'u')

export const lineText = ({ chars }: LayoutLine) => chars.map(({ text }) => text).join('')

/** The lines as one text, and for each of its code units the character on the page. */
function flow(lines: readonly PlacedLine[]) {
  const texts = lines.map(({ line }) => lineText(line))
  const places: (PlacedChar | undefined)[] = []
  let text = ''
  lines.forEach(({ page, line }, index) => {
    for (const char of line.chars) {
      places.push({ page, line, box: char.box })
      places.length += char.text.length - 1
    }
    const [own, next = ''] = [texts[index], texts[index + 1]]
    if (BROKEN_WORD.test(own) && /^\p{L}/u.test(next)) text += own.slice(0, -1) + SOFT_HYPHEN
    else text += SPACED_END.test(own) && !/^\P{L}?\p{sc=Han}/u.test(next) ? `${own} ` : own
    places.length = text.length
  })
  return { text, places }
}

export function tokenize(lines: readonly PlacedLine[]): Token[] {
  const { text, places } = flow(lines)
  return Array.from(text.matchAll(TOKEN), ({ 0: token, index }) => ({
    text: token,
    spaceBefore: text[index - 1] === ' ',
    chars: places.slice(index, index + token.length).filter((place) => place !== undefined),
  }))
}

/** What a token is compared by. */
export const keyOf = ({ text }: Token) => text.replaceAll(SOFT_HYPHEN, '')

/** The tokens as a person reads them. */
export const textOf = (tokens: readonly Token[]) =>
  tokens.map((token, index) => (index > 0 && token.spaceBefore ? ' ' : '') + keyOf(token)).join('')
