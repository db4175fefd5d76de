import type { Command } from '@engine/ExecuteContext'
import { readInt32s, takeAnswer } from '../memory'

/** One character of each line above (-1) or below (1) the one at `start`, nearest first. */
export function getNeighborIndexes(page: number, start: number, direction: number): Command<number[]> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    return takeAnswer(
      module,
      (cell) => FPDF.getNeighbors(text, start, direction, cell),
      (ptr, count) => readInt32s(module, ptr, count),
    )
  }
}
