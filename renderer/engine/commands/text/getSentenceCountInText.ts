import type { Command } from '@engine/ExecuteContext'
import { withText } from '../memory'

export function getSentenceCountInText(text: string): Command<number> {
  return ({ module, FPDF }) => withText(module, `${text}\0`, (ptr) => FPDF.countSentences(ptr))
}
