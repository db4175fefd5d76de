import type { Command } from '@engine/ExecuteContext'
import { callWithOutParams } from '../callWithOutParams'

/** Left, top, right, bottom in PDF space, by the engine text page's own numbering; empty without a box. */
export function getCharBox(page: number, charIndex: number): Command<number[]> {
  return ({ module, FPDF, utils }) => {
    const textPage = utils.getTextPtr(page)
    const run = callWithOutParams('float64', 4, [], module)
    return run((left, top, right, bottom) => FPDF.getCharBox(textPage, charIndex, left, right, bottom, top))
  }
}
