import type { Command } from '@engine/ExecuteContext'
import { readCString, withBlock } from '../memory'

/** A line's end inside a block counts as a character; it reads as "\n" only `withNewline`. */
export function getTextContent(page: number, count: number, index: number, withNewline = false): Command<string> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    if (!(count > 0)) return ''
    // A character takes up to four bytes of UTF-8.
    return withBlock(module, 4 * (count + 1), (out) => {
      FPDF.getText(text, index, count, true, out, withNewline)
      return readCString(module, out)
    })
  }
}
