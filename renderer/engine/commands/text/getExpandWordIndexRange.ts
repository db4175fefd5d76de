import type { Command } from '@engine/ExecuteContext'
import type { IndexPair } from '../results'
import { readPair } from './readPair'

/** Looks at most `reach` characters around `start`. Without a dictionary each character is a word. */
export function getExpandWordIndexRange(page: number, start: number, reach = 20): Command<IndexPair> {
  return ({ module, FPDF, utils }) => {
    const text = utils.getTormelTextPage(page)
    const dictionary = utils.getTextSegment()
    if (!dictionary) return [start, start + 1]
    return readPair(module, (cell) => FPDF.getWordRange(text, dictionary, start, reach, 0.5, cell))
  }
}
