/*
 * Fetches the layers as JSON text through takeText, which frees the engine's block, and parses
 * them.
 */
import type { Command } from '@engine/ExecuteContext'
import { takeText } from '../memory'
import type { DocumentLayer } from '../results'

/** Empty for a document without layers. */
export function getDocLayers(): Command<DocumentLayer[]> {
  return ({ module, FPDF, docHandle }) => JSON.parse(takeText(module, (cell) => FPDF.getLayers(docHandle, cell)))
}
