import type { FontProvider } from '@platform/pdf-engine/EngineModule'
import { NoDataFontUtils } from './NoDataFontUtils'
import { type RemoteFontOptions, RemoteFontUtils } from './RemoteFontUtils'

/** The provider through which a module gets the fonts that a document does not embed. */
export function createFontUtils(options: RemoteFontOptions & { disableExternalFont?: boolean }): FontProvider {
  return options.disableExternalFont ? new NoDataFontUtils() : new RemoteFontUtils(options)
}
