import type { EngineBindings } from './EngineBindings'

export type { EngineBindings } from './EngineBindings'

export interface EngineModuleOptions {
  /** Address of the engine's WebAssembly file; not asked when `wasmBinary` is given. */
  locateFile?: () => string
  wasmBinary?: Uint8Array | ArrayBuffer
  /** The bytes [start, end) of the document whose channel is given. May block the thread. */
  getRangeData?(messageHandler: unknown, range: { start: number; end: number }): Uint8Array
  isDesktopEnv?: boolean
  disableExternalFont?: boolean
  fontUtils?: FontProvider
  /** In bytes. `malloc` refuses a block that would end beyond it. */
  maxWasmMemory?: number
  wasmDebug?: boolean
}

/** The module's memory. Growth replaces the views: read them afresh after every call into the module. */
export interface EngineMemory {
  /** Throws when the memory is used up; never gives 0. */
  malloc(size: number): number
  free(ptr: number): void
  readonly HEAP8: Int8Array<ArrayBuffer>
  readonly HEAPU8: Uint8Array<ArrayBuffer>
  readonly HEAP16: Int16Array<ArrayBuffer>
  readonly HEAPU16: Uint16Array<ArrayBuffer>
  readonly HEAP32: Int32Array<ArrayBuffer>
  readonly HEAPU32: Uint32Array<ArrayBuffer>
  readonly HEAPF32: Float32Array<ArrayBuffer>
  readonly HEAPF64: Float64Array<ArrayBuffer>
}

export interface EngineFileSystem {
  /** The whole file, read synchronously. Throws when it cannot be read. */
  readFile(path: string): Uint8Array
}

/** Fills `length` bytes at `destination` with a window of the font whose UTF-8 name is given. */
type FontDataReader = (
  namePtr: number,
  nameLength: number,
  destination: number,
  offset: number,
  length: number,
  unused: number,
) => void

export interface FontProvider {
  /** Address of the font list text, which passes to the engine, or 0. */
  getFontList(module: EngineModule, lengthCell: number): number
  getFontData(module: EngineModule, fileSystem: EngineFileSystem, ...request: Parameters<FontDataReader>): void
}

/** Installed by the module's user after creation, and looked up at each call. */
interface EngineHooks {
  /** Asks that the bytes of the document at `ptr` be in place. Throwing fails the read; it is asked again later. */
  setRangeData?: (ptr: number, offset: number, length: number) => void
  getExternalFontList?: (module: EngineModule) => (lengthCell: number) => number
  getExternalFontData?: (module: EngineModule, fileSystem: EngineFileSystem) => FontDataReader
}

export interface EngineModule extends EngineModuleOptions, EngineMemory, EngineHooks {
  /** The binding table. The module never reads this member, so it may be replaced by a wrapper. */
  FPDF: EngineBindings
  readonly fileSystem: EngineFileSystem
  /** Makes `url` readable under the path `folder`/`name`; its bytes are fetched when they are read. */
  createLazyFile(folder: string, name: string, url: string, readable: boolean, writable: boolean): void
  /** The fonts that the engine knows, a name a line: UTF-8 text, which the caller frees. */
  getFontList(lengthCell: number): number
}
