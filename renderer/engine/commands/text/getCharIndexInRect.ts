import type { PageRect } from '@engine/ElementBlockInfo'
import type { Command } from '@engine/ExecuteContext'
import type { IndexPair } from '../results'
import { completePair, readPair } from './readPair'

/** The first and the last character inside the rectangle, or [-1, -1]. */
export function getCharIndexInRect(page: number, ...rect: PageRect): Command<IndexPair> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return completePair(readPair(module, (cell) => FPDF.getRectRange(text, cell, ...rect)))
  }
}
