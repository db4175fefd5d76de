import type { Command } from '@engine/ExecuteContext'
import { withText } from '../memory'

/** Replaces the outline by a JSON list of {title, page, children}, and gives the number of bookmarks made. */
export function setDocBookmarks(json: string): Command<number> {
  return ({ module, FPDF, docHandle }) => withText(module, json, (ptr, size) => FPDF.setBookmarks(docHandle, ptr, size))
}
