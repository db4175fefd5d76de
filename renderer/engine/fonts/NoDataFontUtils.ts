import type { EngineModule, FontProvider } from '@platform/pdf-engine/EngineModule'
import { copyToHeapWithLength } from './copyToHeapWithLength'

/** Tells the engine that there are no fonts besides the document's and its own. */
export class NoDataFontUtils implements FontProvider {
  getFontList(module: EngineModule, lengthCell: number): number {
    return copyToHeapWithLength(module, new TextEncoder().encode('NODATA'), lengthCell)
  }

  getFontData() {}
}
