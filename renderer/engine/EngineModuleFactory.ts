/*
 * Creates engine modules for the pool, each with a document count of 0 that `ModuleDistributor`
 * raises and `EngineDocument.destroy` lowers.
 */
import { createEngineModule } from '@platform/pdf-engine/createEngineModule'
import type { EngineModule, EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import { createWasmDebugProxy } from './createWasmDebugProxy'

export interface PooledModule extends EngineModule {
  /** The number of documents that the module holds. */
  $docCount: number
}

export class EngineModuleFactory {
  async create(options: EngineModuleOptions): Promise<PooledModule> {
    const module = await createEngineModule(options)
    // Swapped before the module is handed out, so its users get the proxy.
    if (options.wasmDebug) module.FPDF = createWasmDebugProxy(module.FPDF, module)
    return Object.assign(module, { $docCount: 0 })
  }
}
