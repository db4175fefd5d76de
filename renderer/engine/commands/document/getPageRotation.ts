import type { Command } from '@engine/ExecuteContext'

/** The page's own rotation in degrees. */
export function getPageRotation(page = 0): Command<number> {
  return ({ FPDF, utils }) => FPDF.getPageRotation(utils.getPagePtr(page))
}
