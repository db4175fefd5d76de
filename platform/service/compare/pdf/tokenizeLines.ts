import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { type PlacedChar, type PlacedLine, SOFT_HYPHEN, type Token } from '../Token'
import { LETTER, type TextRun, tokenize } from '../tokenize'

const SPACED_END = /[!-~\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}]$/u
const BROKEN_WORD = new RegExp(`${LETTER}-$`, 'u')

export const lineText = ({ chars }: LayoutLine) => chars.map(({ text }) => text).join('')

/** The tokens of lines that are read one after the other. */
export function tokenizeLines(lines: readonly PlacedLine[]): Token[] {
  const texts = lines.map(({ line }) => lineText(line))
  const runs: TextRun[] = []
  /** For each code unit of the runs, the character on the page. */
  const places: (PlacedChar | undefined)[] = []
  lines.forEach(({ page, line }, index) => {
    for (const { text, box } of line.chars) {
      runs.push({ text })
      places.push({ page, line, box, text })
      places.length += text.length - 1
    }
    const [own, next = ''] = [texts[index], texts[index + 1]]
    if (BROKEN_WORD.test(own) && /^\p{L}/u.test(next)) {
      runs[runs.length - 1].text = SOFT_HYPHEN
    } else if (SPACED_END.test(own) && !/^\P{L}?\p{sc=Han}/u.test(next)) {
      runs.push({ text: ' ' })
      places.push(undefined)
    }
  })
  return tokenize(runs, (from, to) => ({ chars: places.slice(from, to).filter((place) => place !== undefined) }))
}
