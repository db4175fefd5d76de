import type { EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import type { EngineDocument } from './EngineDocument'
import { fetchWasmBinary } from './fetchWasmBinary'
import type { LoadDocumentOptions } from './LoadDocumentOptions'
import { logOnPage } from './logOnPage'
import { TormelSDK } from './TormelSDK'

const sdk = new TormelSDK()
let lastDocId = 0
/** Serves every later module, whatever its address. */
let wasmBinary: Uint8Array | undefined

async function loadWasmBinaryOnce(address: string): Promise<Uint8Array | undefined> {
  wasmBinary ??= await fetchWasmBinary(address)
  return wasmBinary
}

/** The module's loader cannot read a compressed file: it gets the inflated bytes in place of the address. */
async function inflateModuleFile(options: EngineModuleOptions | undefined) {
  const address = options?.locateFile?.()
  if (!options || !address?.includes('.wasm.gz')) return
  options.wasmBinary = await loadWasmBinaryOnce(address)
  delete options.locateFile
}

/** The entry to the engine for this thread. */
export const DocManager = {
  /** A new number at every read. */
  get docId(): number {
    return ++lastDocId
  },

  /** Gives nothing when the compressed module file cannot be fetched. */
  async loadDocument(options: LoadDocumentOptions): Promise<EngineDocument | undefined> {
    try {
      await inflateModuleFile(options.moduleOptions)
    } catch (error) {
      logOnPage(error)
      return undefined
    }
    return sdk.loadDocument({ ...options, _docId: DocManager.docId })
  },

  async preloadWasmModule(moduleOptions: EngineModuleOptions) {
    if (sdk.hasLoadedModules) return
    await inflateModuleFile(moduleOptions)
    sdk.distributor.add(await sdk.factory.create(moduleOptions))
  },

  destroy() {
    sdk.distributor.modules.clear()
    sdk.modules.clear()
    for (const document of [...sdk.docs.values()]) document.destroy()
  },
}
