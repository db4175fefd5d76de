import type { Command } from '@engine/ExecuteContext'
import { takeText, withText } from '../memory'

/** The words separated by single spaces; without a dictionary, the text as it is. */
export function getWordSegmentation(text: string): Command<string> {
  return ({ module, FPDF }) =>
    withText(module, text, (ptr, size) =>
      takeText(module, (cell) => FPDF.segmentText(FPDF.textSegment ?? 0, ptr, size, cell)),
    )
}
