import type { EngineBindings, EngineModule } from '@platform/pdf-engine/EngineModule'
import type { EngineContextUtils } from './EngineContextUtils'

/** What a command gets of the document that it runs on. */
export interface ExecuteContext {
  module: EngineModule
  FPDF: EngineBindings
  /** Address of the document's bytes, which is also its id. */
  docPtr: number
  docLength: number
  /** 0 when the engine did not open the document. */
  docHandle: number
  utils: EngineContextUtils
  keepInvisibleText: boolean
  commandExecutor: { execute<Result>(descriptor: { getCommand: () => Command<Result> }): Result }
}

/** Runs synchronously, frees what it allocates, and gives nothing that refers to the module's memory. */
export type Command<Result> = (context: ExecuteContext) => Result
