import type { Command } from '@engine/ExecuteContext'
import { callWithLength, readUtf8 } from '../memory'

export function getTextInRectWithoutLineBreak(page: number, [x1, y1, x2, y2]: readonly number[]): Command<string> {
  return ({ module, FPDF, utils }) => {
    const layoutPage = utils.getTormelPage(page)
    // This text stays with the engine, and must not be freed.
    const { ptr, length } = callWithLength(module, (cell) => FPDF.getRectText(layoutPage, x1, y1, x2, y2, cell))
    return readUtf8(module, ptr, length)
  }
}
