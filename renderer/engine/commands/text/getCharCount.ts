import type { Command } from '@engine/ExecuteContext'

export function getCharCount(page = 0): Command<number> {
  return ({ FPDF, utils }) => FPDF.getCharCount(utils.getTormelTextPage(page))
}
