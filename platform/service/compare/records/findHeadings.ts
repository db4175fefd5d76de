import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { countBy, partition, sumBy } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import { levelsOf } from '../../documents/pdf/readPassages'
import { bodySizeOf, TITLE_SIZE } from '../../documents/pdf/textSizes'
import { type Token, textOf } from '../../documents/Token'

export interface Heading {
  /** How many headings it stands below, itself included. It goes on until one with the same depth or less. */
  depth: number
  /** How far the outline sets it in; 1 is the top. */
  level: number
}

/** The headings of a document in their order. */
export type Headings = ReadonlyMap<Passage, Heading>

/** In words, or in characters of a script without word gaps. */
const LONGEST_HEADING = 30
/** What ends so goes on below, or says something itself. */
const ENDS_OPEN = /[。；;，,：:]$/
/** What stands above a list of the contents, without its spaces. In an insurance policy "Contents" is a chapter. */
const ABOVE_CONTENTS = /^([总分總]?目[录錄次]|tableofcontents)$/i

const lengthOf = (passages: readonly Passage[]) => sumBy(passages, ({ tokens }) => tokens.length)
const pageOf = ({ chars: [place] }: Token) => place?.page

/**
 * The lines of a cover are set in sizes of their own, each of which would push the chapters one level down, and so would a
 * large "目录". So a page that is mostly headings opens one level, and the heading of the contents none, as nothing but the
 * contents stands below it. A number tells a chapter from a cover's line, also where it shares such a page with the title.
 */
function findLevels(headings: readonly Passage[], passages: readonly Passage[]): Heading[] {
  const [words, wordsOfHeadings] = [passages, headings].map((texts) => countBy(tokensOf(texts), pageOf))
  const isCover = (page: number) => wordsOfHeadings[page] > words[page] / 2
  const depths = levelsOf(headings)
  const open: { page: number; isOfCover: boolean; isAboveContents: boolean }[] = []
  return headings.map(({ tokens, numbering }, index) => {
    const page = pageOf(tokens[0])
    open.length = depths[index] - 1
    const chapters = open.filter(({ isAboveContents }) => !isAboveContents)
    const outer = chapters.filter(({ isOfCover }) => !isOfCover)
    open.push({
      page,
      isOfCover: numbering === 0 && open.at(-1)?.page === page && isCover(page),
      isAboveContents: ABOVE_CONTENTS.test(textOf(tokens).replace(/\s/g, '')),
    })
    return { depth: chapters.length + 1, level: outer.length + 1 }
  })
}

/**
 * What a reader of a PDF takes for headings: also what is only bold, or ends with a number. Such passages are no titles for
 * the comparison, which can leave these out.
 */
export function findHeadings(passages: readonly Passage[], pages: readonly PageLayout[]): Headings {
  // a document that is shown as HTML has no outline
  if (pages.length === 0) return new Map()
  const isBold = ({ tokens }: Passage) =>
    tokens.every(({ chars }) => chars.every(({ page, turn = -1 }) => pages[page].boldTurns.has(turn)))
  const [bold, light] = partition(passages, isBold)
  const standingOut = new Set(lengthOf(bold) < lengthOf(light) ? bold : [])
  const largeSize = bodySizeOf(pages) * TITLE_SIZE
  const isLarge = ({ tokens }: Passage) =>
    tokens.every(({ chars }) => chars.every(({ line }) => line.fontSize >= largeSize))

  const headings = passages.filter((passage) => {
    const { kind, tokens, isNote } = passage
    if (kind !== 'paragraph' || isNote || tokens.length > LONGEST_HEADING) return kind === 'title'
    if (!standingOut.has(passage) && !isLarge(passage)) return false
    const text = textOf(tokens)
    return tokens.every(({ hash }) => hash === undefined) && /\p{L}/u.test(text) && !ENDS_OPEN.test(text)
  })
  const levels = findLevels(headings, passages)
  return new Map(headings.map((heading, index) => [heading, levels[index]]))
}
