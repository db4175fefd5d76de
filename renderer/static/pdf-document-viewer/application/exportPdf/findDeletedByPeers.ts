import { readPageAnnotations } from '@viewer/core/annotationObjects'
import type { PageView } from '@viewer/core/library/PageView'
import type { PdfViewerApp } from '../PdfViewerApp'
import type { StoredPage } from './prepareEngineAnnotations'

/** By page number, what a collaboration lists for each page that it knows. */
export type SharedPages = ReadonlyMap<number, unknown>

export function getSharedPages({ collabService }: PdfViewerApp, pages: readonly PageView[]): SharedPages {
  const lists = pages.map(({ id }) => [id, collabService?.getPageRef(id)] as const)
  return new Map(lists.filter(([, list]) => list))
}

/**
 * The ids of the file's annotations that another peer has deleted. This viewer may never have shown their page, and so
 * have no record of them. What viewers don't read from a file is on no list, and was deleted by nobody.
 */
export function findDeletedByPeers({ collabService }: PdfViewerApp, shared: SharedPages, page: StoredPage): string[] {
  const list = shared.get(page.index + 1)
  if (!collabService || !list) return []
  const readable = readPageAnnotations(page.annotations, page.index + 1, page.view)
  return readable.filter((data) => !collabService.hasAnnotation(data, list)).map(({ id }) => id)
}
