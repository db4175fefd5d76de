import { createEngineModule } from '@platform/pdf-engine/createEngineModule'
import type { EngineModule } from '@platform/pdf-engine/EngineModule'
import { DocumentOpenError } from '@platform/pdf-engine/readDocumentLayout'
import { readEngineBinary } from '@platform/pdf-engine/readEngineBinary'

let engine: Promise<EngineModule> | undefined

/** Lends the one engine of this process, which is started when it is first asked for. */
export async function withEngine<Result>(use: (engine: EngineModule) => Result): Promise<Result> {
  engine ??= readEngineBinary().then((wasmBinary) => createEngineModule({ wasmBinary }))
  try {
    return use(await engine)
  } catch (error) {
    // one that has aborted or run out of memory fails at every later document too
    if (!(error instanceof DocumentOpenError)) engine = undefined
    throw error
  }
}
