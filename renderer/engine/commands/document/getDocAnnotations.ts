/*
 * Takes the annotations of the whole document as one JSON text, which takeText frees before it is
 * parsed.
 */
import type { EngineAnnotationObjects } from '@engine/EngineAnnotationObjects'
import type { Command } from '@engine/ExecuteContext'
import { takeText } from '../memory'

export function getDocAnnotations(): Command<EngineAnnotationObjects> {
  return ({ module, FPDF, docHandle }) =>
    JSON.parse(takeText(module, (cell) => FPDF.getDocumentAnnotations(docHandle, cell)))
}
