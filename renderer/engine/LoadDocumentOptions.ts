import type { EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import type { EngineConfig } from './EngineConfig'

export interface LoadDocumentOptions {
  /** The whole file. With `isRangeSupported` it holds zeros where bytes have not arrived yet. */
  data: Uint8Array
  password?: string
  /** Lazy mode: the engine reads the document from this address instead of from `data`. */
  url?: string
  /** The engine asks the module's `getRangeData` for the bytes that it needs. */
  isRangeSupported?: boolean
  enableWordSegmentation?: boolean
  enableLoadLinearizedPdf?: boolean
  keepInvisibleText?: boolean
  /** Used only when no module of the pool has room. */
  moduleOptions?: EngineModuleOptions
  /** Handed back to `getRangeData` with each request for this document's bytes. */
  messageHandler?: unknown
  config?: Partial<EngineConfig>
  /** Set by `DocManager`; names the lazy file. */
  _docId?: number
}
