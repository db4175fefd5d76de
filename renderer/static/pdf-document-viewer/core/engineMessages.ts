import type {
  EngineSettings,
  InitEngineData,
  LoadDocumentData,
  OpenDocumentChannelData,
} from '../worker/EngineWorkerMessage'
import type { GlobalAppOptions } from './GlobalAppOptions'
import type { DocumentSource } from './library/requestDocumentSource'

// The messages that set an engine worker up, made from a viewer's options.

const DEFAULT_WASM_PATH = '/static/tormel.wasm'

/** In the worker a relative address would count from the worker's script instead of from the page. */
export function toAbsoluteAddress(address = ''): string {
  return address && new URL(address, document.baseURI).href
}

export function createInitEngineData(options: GlobalAppOptions, url: string): InitEngineData {
  return {
    ...readEngineSettings(options),
    rangeChunkSize: options.get('rangeChunkSize'),
    defaultUrl: toAbsoluteAddress(url),
  }
}

export function createOpenChannelData(
  options: GlobalAppOptions,
  docId: string,
  isDefaultDocument: boolean,
): OpenDocumentChannelData {
  const { enableAutoRotateScannedPage, apiDocId, apiPrefix } = options.userOptions
  return {
    docId,
    // The id is that of the file at the default address, and its server has images of no other.
    appOptions: isDefaultDocument ? { enableAutoRotateScannedPage, apiDocId, apiPrefix } : {},
    systemFontListURL: toAbsoluteAddress(options.get('systemFontListURL')),
    // the paths of the fonts, which are appended to it, begin with a slash
    fontHostServer: toAbsoluteAddress(options.get('fontHostServer')).replace(/\/$/, ''),
    wordsFileSrc: options.get('wordsFileSrc'),
  }
}

export function createLoadDocumentData(
  options: GlobalAppOptions,
  source: DocumentSource,
  password: string,
): LoadDocumentData {
  return {
    ...readEngineSettings(options),
    // zeros of the file's length, which the engine fills as it reads
    data: source.isRangeSupported ? new Uint8Array(source.size) : source.bytes,
    password,
    isRangeSupported: source.isRangeSupported,
    enableWordSegmentation: options.get('enableWordSegmentation') ?? false,
    enableLoadLinearizedPdf: options.get('enableLoadLinearizedPdf') ?? false,
    keepInvisibleText: options.get('keepInvisibleText'),
  }
}

function readEngineSettings(options: GlobalAppOptions): EngineSettings {
  return {
    wasmPath: toAbsoluteAddress(options.get('wasmPath') || DEFAULT_WASM_PATH),
    isDesktopEnv: options.get('isDesktopEnv') ?? false,
    disableExternalFont: options.get('disableExternalFont') ?? false,
  }
}
