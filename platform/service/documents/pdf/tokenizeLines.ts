import type { LayoutLine, LayoutPicture } from '@platform/pdf-engine/layout/PageLayout'
import { memoize } from 'lodash-es'
import { NAMELESS_LABEL, PICTURE_LABEL, type PlacedChar, type PlacedLine, SOFT_HYPHEN, type Token } from '../Token'
import { LETTER, type TextRun, tokenize, withPlainHyphens } from '../tokenize'

const SPACED_END = /[!-~\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}]$/u
const BROKEN_WORD = new RegExp(`${LETTER}-$`, 'u')

/** Kept with the line, since the search for headers asks for it again and again. */
export const lineText = memoize(({ chars }: LayoutLine) => withPlainHyphens(chars.map(({ text }) => text).join('')))
lineText.cache = new WeakMap()

/** The tokens of lines that are read one after the other. */
export function tokenizeLines(lines: readonly PlacedLine[]): Token[] {
  const texts = lines.map(({ line }) => lineText(line))
  const runs: TextRun[] = []
  /** For each code unit of the runs, the character on the page. */
  const places: (PlacedChar | undefined)[] = []
  lines.forEach(({ page, line }, index) => {
    for (const { text: own, box, looks, shape } of line.chars) {
      const text = shape === undefined ? own : NAMELESS_LABEL
      const last = runs.at(-1)
      if (last && !last.styles && last.hash === undefined && !looks && shape === undefined) last.text += text
      else runs.push({ text, styles: looks, hash: shape })
      places.push({ page, line, box, text })
      places.length += text.length - 1
    }
    const [own, next = ''] = [texts[index], texts[index + 1]]
    if (BROKEN_WORD.test(own) && /^\p{L}/u.test(next)) {
      const last = runs[runs.length - 1]
      last.text = last.text.slice(0, -1) + SOFT_HYPHEN
    } else if (SPACED_END.test(own) && !/^\P{L}?\p{sc=Han}/u.test(next)) {
      runs.push({ text: ' ' })
      places.push(undefined)
    }
  })
  return tokenize(runs, (from, to) => ({ chars: places.slice(from, to).filter((place) => place !== undefined) }))
}

/** A picture is one token, which stands on a line of its own. */
export function pictureToken(page: number, { box, hash }: LayoutPicture): Token {
  const line: LayoutLine = { box, direction: 0, fontSize: 0, chars: [] }
  return { text: PICTURE_LABEL, spaceBefore: true, hash, chars: [{ page, line, box, text: '' }] }
}
