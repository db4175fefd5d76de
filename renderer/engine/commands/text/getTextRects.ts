import type { PageRect } from '@engine/ElementBlockInfo'
import type { Command } from '@engine/ExecuteContext'
import { readRects } from './readRects'

/** Up to `count` rectangles that cover the characters from `index`. */
export function getTextRects(page: number, count: number, index: number): Command<PageRect[]> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return readRects(module, count, (out) => FPDF.getTextRects(text, index, count, out))
  }
}
