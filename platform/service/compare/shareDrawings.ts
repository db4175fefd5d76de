import { tokensOf } from '../documents/Passage'
import { matchDrawings } from '../documents/pdf/matchDrawings'
import type { ReadDocument } from '../documents/ReadDocument'

/** Lets drawings that look alike in documents that are to be compared have the same hash, in their tokens too. */
export function shareDrawings(documents: readonly ReadDocument[]): void {
  const hashes = matchDrawings(documents.flatMap(({ pages }) => pages.flatMap(({ pictures }) => pictures)))
  for (const { body, page_header, page_footer } of documents) {
    for (const token of tokensOf([...body, ...page_header, ...page_footer])) {
      if (token.hash !== undefined) token.hash = hashes.get(token.hash) ?? token.hash
    }
  }
}
