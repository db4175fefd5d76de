import type { EngineAnnotationObjects } from '@engine/EngineAnnotationObjects'
import type { PdfViewerApp } from '../PdfViewerApp'
import type { Marks } from './collectMarks'
import { findDeletedByPeers } from './findDeletedByPeers'
import { prepareEngineAnnotations, type StoredPage } from './prepareEngineAnnotations'

/** What the pages are to hold with these marks, in a file as on paper. */
export function applyMarks(
  app: PdfViewerApp,
  { records, replaced, shared }: Marks,
  pages: readonly StoredPage[],
): EngineAnnotationObjects {
  const deleted = pages.flatMap((page) => findDeletedByPeers(app, shared, page))
  return prepareEngineAnnotations(records, pages, new Set([...replaced.keys(), ...deleted]))
}
