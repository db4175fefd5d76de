import type { Command } from '@engine/ExecuteContext'
import { readUtf16, withBlock } from '../memory'

/** Unlike all others, this rectangle is in PDF space, with y upward. */
export function getTextInRect(page: number, [left, top, right, bottom]: readonly number[]): Command<string> {
  return ({ module, FPDF, utils }) => {
    const textPage = utils.getTextPtr(page)
    const length = FPDF.getBoundedText(textPage, left, top, right, bottom, 0, 0)
    if (length <= 0) return ''
    return withBlock(module, 4 * length, (buffer) => {
      FPDF.getBoundedText(textPage, left, top, right, bottom, buffer, 4 * length)
      return readUtf16(module, buffer, 2 * length)
    })
  }
}
