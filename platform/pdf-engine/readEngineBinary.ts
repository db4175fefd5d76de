import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'

/** The engine's WebAssembly file, for `createEngineModule` in Node. */
export function readEngineBinary(): Promise<Uint8Array> {
  return readFile(createRequire(import.meta.url).resolve('@embedpdf/pdfium/pdfium.wasm'))
}
