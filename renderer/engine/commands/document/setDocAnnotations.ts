/*
 * Lends the JSON to the engine as UTF-8 bytes during the call and returns the engine's answer.
 */
import type { Command } from '@engine/ExecuteContext'
import { withText } from '../memory'

/** Takes the JSON text of `EngineAnnotationObjects`. */
export function setDocAnnotations(json: string): Command<boolean> {
  return ({ module, FPDF, docHandle }) =>
    withText(module, json, (ptr, size) => FPDF.setDocumentAnnotations(docHandle, ptr, size))
}
