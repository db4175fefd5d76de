/*
 * Translates the engine's page mode code by its position in a list; -1 counts as UseNone, a code
 * past the end gives undefined.
 */
import type { Command } from '@engine/ExecuteContext'

const PAGE_MODES = ['UseNone', 'UseOutlines', 'UseThumbs', 'FullScreen', 'UseOC', 'UseAttachments'] as const
const UNKNOWN_MODE = -1

export function getPageMode(): Command<(typeof PAGE_MODES)[number] | undefined> {
  return ({ FPDF, docHandle }) => {
    const code = FPDF.getPageMode(docHandle)
    return PAGE_MODES[code === UNKNOWN_MODE ? 0 : code]
  }
}
