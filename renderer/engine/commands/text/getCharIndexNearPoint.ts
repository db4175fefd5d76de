import type { Command } from '@engine/ExecuteContext'
import type { IndexPair } from '../results'
import { completePair, readPair } from './readPair'

/** [-1, -1] when no character lies within the tolerances. */
export function getCharIndexNearPoint(
  page: number,
  x: number,
  y: number,
  xTolerance: number,
  yTolerance: number,
): Command<IndexPair> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return completePair(readPair(module, (cell) => FPDF.getNearPoint(text, x, y, xTolerance, yTolerance, cell)))
  }
}
