import { boxAround } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine, LayoutPicture } from '@platform/pdf-engine/layout/PageLayout'
import { lineText } from '@platform/pdf-engine/layout/whiteSpace'
import { NAMELESS_LABEL, PICTURE_LABEL, type PlacedChar, SOFT_HYPHEN, type Token } from '../Token'
import { LETTER, type TextRun, tokenize, withPlainHyphens } from '../tokenize'
import type { IllustratedLine } from './placePictures'

const SPACED_END = /[!-~\p{sc=Latin}\p{sc=Greek}\p{sc=Cyrillic}]$/u
/** A line breaks a row of underscores: a blank to be filled is longer than one of its parts. */
const BROKEN_BLANK = /_\n_{1,3}(?!_)|(?<!_)_{1,3}\n_/
const BROKEN_WORD = new RegExp(`${LETTER}-$`, 'u')

export const plainLineText = (line: LayoutLine) => withPlainHyphens(lineText(line))

/** The tokens of lines that are read one after the other. */
export function tokenizeLines(lines: readonly IllustratedLine[]): Token[] {
  const texts = lines.map(({ line }) => plainLineText(line))
  const runs: TextRun[] = []
  /** For each code unit of the runs, the character on the page. */
  const places: (PlacedChar | undefined)[] = []
  lines.forEach(({ page, line, pictures }, index) => {
    const addPictures = (at: number) => {
      if (!pictures) return
      for (const { picture } of pictures.filter(({ before }) => before === at)) {
        runs.push({ text: PICTURE_LABEL, hash: picture.hash })
        places.push({ page, line, box: picture.box, text: '', turn: picture.turn })
        places.length += PICTURE_LABEL.length - 1
      }
    }
    line.chars.forEach(({ text: own, box, turn, looks, shape, symbolFont }, at) => {
      addPictures(at)
      const text = shape === undefined ? own : NAMELESS_LABEL
      const last = runs.at(-1)
      if (last && !last.styles && last.hash === undefined && !looks && shape === undefined) last.text += text
      else runs.push({ text, styles: looks, hash: shape })
      places.push({ page, line, box, text, turn, ...(symbolFont && { symbolFont }) })
      places.length += text.length - 1
    })
    addPictures(line.chars.length)
    const [own, next = '', last] = [texts[index], texts[index + 1], runs[runs.length - 1]]
    const isBroken = BROKEN_WORD.test(own)
    if (isBroken && /^\p{L}/u.test(next) && last.hash === undefined) {
      last.text = last.text.slice(0, -1) + SOFT_HYPHEN
    } else if (
      SPACED_END.test(own) &&
      !BROKEN_BLANK.test(`${own}\n${next}`) &&
      !/^\P{L}?\p{sc=Han}/u.test(next) &&
      !(isBroken && /^\d/.test(next))
    ) {
      runs.push({ text: ' ' })
      places.push(undefined)
    }
  })
  // `filter` leaves room for 16 more in each list. Without the copy, that was a quarter of a document's memory.
  return tokenize(runs, (from, to) => ({ chars: [...places.slice(from, to).filter((place) => place !== undefined)] }))
}

/** Pictures that stand on a line of their own: a token for each. */
export function pictureTokens(page: number, pictures: readonly LayoutPicture[]): Token[] {
  const line: LayoutLine = { box: boxAround(pictures), direction: 0, fontSize: 0, chars: [] }
  return pictures.map(({ box, turn, hash }) => ({
    text: PICTURE_LABEL,
    spaceBefore: true,
    hash,
    chars: [{ page, line, box, text: '', turn }],
  }))
}
