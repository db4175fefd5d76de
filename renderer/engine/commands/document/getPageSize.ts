import type { Command } from '@engine/ExecuteContext'
import { callWithOutParams } from '../callWithOutParams'

/** Whole points times `scale`; both are `-scale` for a page that the engine does not know. */
export function getPageSize(page: number, scale: number): Command<[width: number, height: number]> {
  return ({ module, FPDF, docHandle }) => {
    const run = callWithOutParams('float64', 2, [-1, -1], module)
    const [width, height] = run((...cells) => FPDF.getPageSize(docHandle, page, cells[0], cells[1]))
    return [Math.trunc(width) * scale, Math.trunc(height) * scale]
  }
}
