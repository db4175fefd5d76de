import type { GlobalAppOptions } from '@viewer/core/GlobalAppOptions'
import { RenderEngine } from '@viewer/core/RenderEngine'

/** Throws when the engine could not start with these options. */
export function validateAppOptions(options: GlobalAppOptions): true {
  if (options.get('renderEngine') !== RenderEngine.PDFIUM) return true
  if (!options.get('TormelWorkerSrc')) throw new Error('TormelWorkerSrc is required when renderEngine is pdfium')
  if (options.get('enableAutoRotateScannedPage') && !(options.get('apiDocId') && options.get('apiPrefix'))) {
    throw new Error('apiDocId and apiPrefix are required when enableAutoRotateScannedPage is true')
  }
  return true
}
