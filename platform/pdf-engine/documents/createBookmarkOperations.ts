import type { BookmarkOperations } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import type { FileAccess } from './FileAccess'
import type { OpenPages } from './OpenPages'
import { readBookmarks } from './readBookmarks'

interface NewBookmark {
  title: string
  page?: number
  children?: NewBookmark[]
}

const RECORD_FIELDS = 8
const VIEW_WHOLE_PAGE = 2

export function createBookmarkOperations(pdfium: Pdfium, files: FileAccess, pages: OpenPages): BookmarkOperations {
  const { api, heap } = pdfium

  function append(doc: number, parent: number, bookmarks: NewBookmark[]): number {
    let count = 0
    for (const { title, page = -1, children = [] } of bookmarks) {
      const handle = heap.withWideText(title, (text) => api.EPDFBookmark_AppendChild(doc, parent, text))
      if (!handle) continue
      pages.with(doc, page, (target) =>
        api.EPDFBookmark_SetDest(doc, handle, api.EPDFDest_CreateView(target, VIEW_WHOLE_PAGE, 0, 0)),
      )
      count += 1 + append(doc, handle, children)
    }
    return count
  }

  return {
    getBookmarks(doc, countCell) {
      const bookmarks = files.checked(() => readBookmarks(pdfium, doc))
      const records = bookmarks.flatMap(({ title, page, level, parent, children }, index) => {
        const text = new TextEncoder().encode(title)
        return [index, parent, page, level, children.length, heap.giveInts(children), text.length, heap.give(text)]
      })
      heap.setInts(countCell, [bookmarks.length])
      return heap.giveInts(records)
    },
    freeBookmarks(records, count) {
      for (let index = 0; index < count; index++) {
        const [, , , , , children, , title] = heap.ints(records + index * RECORD_FIELDS * 4, RECORD_FIELDS)
        heap.free(children)
        heap.free(title)
      }
      heap.free(records)
    },
    setBookmarks(doc, jsonPtr, size) {
      const bookmarks: unknown = JSON.parse(heap.text(jsonPtr, size))
      if (!isBookmarkList(bookmarks)) throw new Error('Bookmarks must be a list of {title, page, children}')
      api.EPDFBookmark_Clear(doc)
      return append(doc, 0, bookmarks)
    },
  }
}

function isBookmarkList(value: unknown): value is NewBookmark[] {
  return (
    Array.isArray(value) &&
    value.every((entry) => typeof entry?.title === 'string' && isBookmarkList(entry.children ?? []))
  )
}
