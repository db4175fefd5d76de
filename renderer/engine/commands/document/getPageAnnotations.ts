/*
 * Takes the annotations of one page, the first by default, as JSON text that is freed before
 * parsing.
 */
import type { EngineAnnotationObjects } from '@engine/EngineAnnotationObjects'
import type { Command } from '@engine/ExecuteContext'
import { takeText } from '../memory'

export function getPageAnnotations(page = 0): Command<EngineAnnotationObjects> {
  return ({ module, FPDF, utils }) => {
    const pagePtr = utils.getPagePtr(page)
    return JSON.parse(takeText(module, (cell) => FPDF.getPageAnnotations(pagePtr, cell)))
  }
}
