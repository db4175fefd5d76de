import type { JobDocument } from '../compare/ComparisonJob'
import { htmlPathOf, isWord, revisionPathOf } from '../documents/documentFormat'
import type { ReadDocument } from '../documents/ReadDocument'
import { writeDurably, writeFileDurably } from '../storage/writeDurably'
import type { RenderedDocument } from './renderDocument'
import { revise } from './revision/revise'

const isRendered = (document: ReadDocument): document is RenderedDocument => 'html' in document

/** Keeps what the calls will send of a pair beside its differences: each side's HTML, and two Word files' revision. */
export function storeRenditions(files: readonly JobDocument[], documents: readonly ReadDocument[]): void {
  for (const [side, document] of documents.entries()) {
    if (isRendered(document)) writeFileDurably(htmlPathOf(files[side].path), document.html)
  }
  const [left, right] = documents.filter(isRendered)
  if (files.every(({ name }) => isWord(name))) writeDurably(revisionPathOf(files[0].path), revise(left, right))
}
