/*
 * Builds the engine's module options from the viewer's settings, and binds the engine's range
 * reads to one remote file.
 */
import type { EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import type { EngineSettings } from './EngineWorkerMessage'
import { MessageHandler } from './MessageHandler'
import type { RemoteFile } from './ranges/RemoteFile'
import { requestEngineRange } from './ranges/requestEngineRange'

/**
 * In bytes: 3,145,728,000, which is below the 4 GiB that 32-bit WebAssembly can address.
 */
const MAX_WASM_MEMORY = 3000 * 1024 * 1024

export function createModuleOptions(
  { wasmPath, isDesktopEnv = false, disableExternalFont = false }: EngineSettings,
  file: RemoteFile,
): EngineModuleOptions {
  return {
    locateFile: () => wasmPath,
    getRangeData(channel, range) {
      // The check also narrows the type for the call below.
      if (!(channel instanceof MessageHandler)) throw new TypeError('A document read by ranges needs its channel')
      return requestEngineRange(file, channel, range)
    },
    isDesktopEnv,
    disableExternalFont,
    maxWasmMemory: MAX_WASM_MEMORY,
  }
}
