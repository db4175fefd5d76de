// The SDK as the page thread loads it. The engine worker imports what it needs file by file.
export type { DocumentMetadata } from './commands/results'
export { DocManager } from './DocManager'
export type { EngineDocument } from './EngineDocument'
export { fetchWasmBinary } from './fetchWasmBinary'
export { createFontUtils } from './fonts/createFontUtils'
export { getFontData } from './getFontData'
export type { LoadDocumentOptions } from './LoadDocumentOptions'
export { TormelSDK } from './TormelSDK'
