import type { Pdfium } from '../Pdfium'

export interface Bookmark {
  title: string
  /** From 0; -1 without a target. */
  page: number
  /** From 0. */
  level: number
  /** Position in the list; -1 at the top level. */
  parent: number
  children: number[]
}

/** The outline, depth first. A damaged one that runs in a circle ends where it meets itself. */
export function readBookmarks({ api, heap }: Pdfium, doc: number): Bookmark[] {
  const bookmarks: Bookmark[] = []
  const seen = new Set<number>()
  const pending = [{ handle: api.FPDFBookmark_GetFirstChild(doc, 0), parent: -1, level: 0 }]

  for (let next = pending.pop(); next; next = pending.pop()) {
    const { handle, parent, level } = next
    if (!handle || seen.has(handle)) continue
    seen.add(handle)
    const target =
      api.FPDFBookmark_GetDest(doc, handle) || api.FPDFAction_GetDest(doc, api.FPDFBookmark_GetAction(handle))
    const title = heap.ask((buffer, size) => api.FPDFBookmark_GetTitle(handle, buffer, size))
    const index = bookmarks.length
    bookmarks.push({
      title,
      page: target ? api.FPDFDest_GetDestPageIndex(doc, target) : -1,
      level,
      parent,
      children: [],
    })
    bookmarks[parent]?.children.push(index)
    pending.push(
      { handle: api.FPDFBookmark_GetNextSibling(doc, handle), parent, level },
      { handle: api.FPDFBookmark_GetFirstChild(doc, handle), parent: index, level: level + 1 },
    )
  }
  return bookmarks
}
