import type { Command } from '@engine/ExecuteContext'
import type { IndexPair } from '../results'
import { readPair } from './readPair'

export function getElementBlockIndexRange(page: number, start: number): Command<IndexPair> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return readPair(module, (cell) => FPDF.getBlockRange(text, start, cell))
  }
}
