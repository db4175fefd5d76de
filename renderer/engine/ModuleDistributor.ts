import type { EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import type { EngineModuleFactory, PooledModule } from './EngineModuleFactory'

/** The documents of a module share one memory, which has an upper limit and never shrinks. */
const DOCUMENTS_PER_MODULE = 4

/** The pool of engine modules. */
export class ModuleDistributor {
  /** In order of creation. */
  readonly modules = new Set<PooledModule>()

  constructor(readonly factory: EngineModuleFactory) {}

  /** The first module with room, or a new one. The place is counted here, before another load can take it. */
  async distribute(moduleOptions?: EngineModuleOptions): Promise<PooledModule> {
    let module = [...this.modules].find(({ $docCount }) => $docCount < DOCUMENTS_PER_MODULE)
    if (!module) {
      if (!moduleOptions) throw new Error('No engine module has room, and there are no options to make one')
      module = await this.factory.create(moduleOptions)
      this.add(module)
    }
    module.$docCount++
    return module
  }

  add(module: PooledModule) {
    this.modules.add(module)
  }
}
