import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { ReadDocument } from '../../documents/ReadDocument'
import type { Token } from '../../documents/Token'

/** A form that frames more words, where the other document has no frame at all, sets its answers that way. */
const MOST_DRAWN = 3

const isFramed = ({ styles }: Token) => styles?.includes('framed') ?? false

/** Takes the frames off words where they belong to the looks of one document, or where Word does not tell them. */
export function leaveOutFrames(documents: readonly ReadDocument[]): void {
  const frames = documents.map(({ body, page_header, page_footer }) =>
    [...body, ...page_header, ...page_footer]
      .flatMap(({ tokens }) => splitBefore(tokens, (token, [first]) => isFramed(token) !== isFramed(first)))
      .filter(([first]) => first && isFramed(first)),
  )
  const counts = frames.map(({ length }) => length)
  const isDesign = Math.min(...counts) === 0 && Math.max(...counts) > MOST_DRAWN
  if (!isDesign && documents.every(({ pages }) => pages.length > 0)) return
  for (const token of frames.flat(2)) token.styles = token.styles?.filter((style) => style !== 'framed')
}
