import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { partition, sumBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { levelsOf } from '../../documents/pdf/readPassages'
import { bodySizeOf, TITLE_SIZE } from '../../documents/pdf/textSizes'
import { textOf } from '../../documents/Token'

/** The headings of a document in their order, each with its level; 1 is the top. */
export type Headings = ReadonlyMap<Passage, number>

/** In words, or in characters of a script without word gaps. */
const LONGEST_HEADING = 30
/** What ends so goes on below, or says something itself. */
const ENDS_OPEN = /[。；;，,：:]$/

const lengthOf = (passages: readonly Passage[]) => sumBy(passages, ({ tokens }) => tokens.length)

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
  const levels = levelsOf(headings)
  return new Map(headings.map((heading, index) => [heading, levels[index]]))
}
