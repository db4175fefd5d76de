/*
 * Describes a page by its rotation and its box, with vertical edges measured down from the top;
 * null when the engine gives no box.
 */
import type { Command } from '@engine/ExecuteContext'
import { callWithOutParams } from '../callWithOutParams'
import type { EnginePageInfo } from '../results'

export function getPageInfo(page = 0): Command<EnginePageInfo | null> {
  return ({ module, FPDF, utils }) => {
    const pagePtr = utils.getPagePtr(page)
    const box = callWithOutParams('float32', 4, null, module)((cell) => FPDF.getPageBox(pagePtr, cell))
    if (!box) return null
    const [left, top, right, bottom] = box
    const quarterTurns = FPDF.getPageRotationCode(pagePtr)
    // The box is that of the unrotated page, width and height are as displayed.
    const height = quarterTurns % 2 ? FPDF.getPageWidth(pagePtr) : FPDF.getPageHeight(pagePtr)
    // Subtracting from the height flips the vertical axis: on a page 400 high, top 400 and bottom
    // 0 become 0 and 400.
    return { rotate: 90 * quarterTurns, ref: null, userUnit: 1, view: [left, height - top, right, height - bottom] }
  }
}
