/*
 * Looks up one object of the document by its number; an answer of address 0 becomes null.
 */
import type { EngineValue } from '@engine/EngineAnnotationObjects'
import type { Command } from '@engine/ExecuteContext'
import { readJsonCString } from '../memory'

export function getIndirectObject(objectNumber: number): Command<EngineValue | null> {
  return ({ module, FPDF, docHandle }) => readJsonCString(FPDF.getIndirectObject(docHandle, objectNumber), module)
}
