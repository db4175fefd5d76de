import type { TextService } from '@viewer/core/SelectTextService'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Recognised characters, where a page has them, stand in for the engine's. */
export function chooseTextService(app: PdfViewerApp, pageIndex: number, builtIn: TextService): TextService {
  const recognised = app.getExtensionByName('selectOcrText')
  return recognised?.getPageChars(pageIndex).length ? recognised : builtIn
}

export function readCollabState(app: PdfViewerApp): unknown[] {
  const objects = app.collabService?.collabState?.objects ?? {}
  return Object.values(objects).map((value) => (typeof value === 'string' ? JSON.parse(value) : value))
}
