import { requirePage } from '@engine/EnginePage'
import type { Command } from '@engine/ExecuteContext'

export function isScannedPage(page = 0): Command<boolean> {
  return ({ FPDF, utils }) => {
    const layoutDoc = utils.getTormelDoc()
    // The engine counts opens and closes, so a layout page that the page's record holds stays valid.
    const layoutPage = requirePage(FPDF.loadLayoutPage(layoutDoc, page), page)
    try {
      return FPDF.isScannedPage(layoutPage)
    } finally {
      FPDF.closeLayoutPage(layoutDoc, page)
    }
  }
}
