import { tokensOf } from '../../documents/Passage'
import { matchDrawings } from '../../documents/pdf/matchDrawings'
import type { ReadDocument } from '../../documents/ReadDocument'

/** Gives the pictures of documents new hashes. */
export function renamePictures(documents: readonly ReadDocument[], names: ReadonlyMap<string, string>): void {
  for (const { body, page_header, page_footer } of documents) {
    for (const token of tokensOf([...body, ...page_header, ...page_footer])) {
      if (token.hash !== undefined) token.hash = names.get(token.hash) ?? token.hash
    }
  }
}

/** Lets drawings that look alike in documents that are to be compared have the same hash, in their tokens too. */
export function shareDrawings(documents: readonly ReadDocument[]): void {
  renamePictures(documents, matchDrawings(documents.flatMap(({ pages }) => pages.flatMap(({ pictures }) => pictures))))
}
