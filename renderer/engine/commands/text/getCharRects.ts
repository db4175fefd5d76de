import type { PageRect } from '@engine/ElementBlockInfo'
import type { Command } from '@engine/ExecuteContext'
import { readRects } from './readRects'

/** One rectangle for each of up to `count` characters from `index`. */
export function getCharRects(page: number, count: number, index: number): Command<PageRect[]> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return readRects(module, count, (out) => FPDF.getCharRects(text, index, count, out))
  }
}
