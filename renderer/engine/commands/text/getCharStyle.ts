import type { Command } from '@engine/ExecuteContext'
import { readJsonCString } from '../memory'
import type { CharStyle } from '../results'

export function getCharStyle(page: number, charIndex: number): Command<CharStyle | null> {
  return ({ module, FPDF, utils }) =>
    readJsonCString(FPDF.getCharStyle(utils.getTormelDoc(), utils.getTormelTextPage(page), charIndex), module)
}
