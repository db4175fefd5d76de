import type { EngineModule } from '@platform/pdf-engine/EngineModule'
import type { EngineDocument } from './EngineDocument'
import type { Command } from './ExecuteContext'

/**
 * Gets the engine the bytes of a document that is read by ranges, and deals with those that do not come.
 *
 * The engine takes missing bytes for damage: it carries on without them, and remembers a page as absent or a
 * font as broken. So the call during which a read fails is failed too, and the document is opened afresh for the next.
 */
export class RangeReader {
  /** Why the engine call that is running could not get its bytes. */
  #failure?: { error: unknown }
  #needsReopening = false
  readonly #edits: Command<unknown>[] = []

  constructor(private readonly document: EngineDocument) {}

  /** Puts the bytes in place that the engine is about to read. */
  read(module: EngineModule, offset: number, length: number) {
    const { isRangeSupported, messageHandler, ptr, length: size } = this.document
    if (!isRangeSupported || !module.getRangeData) return
    // After a failure the engine goes on reading in small steps: do not wait for the server at each of them.
    if (this.#failure) throw this.#failure.error
    try {
      const bytes = module.getRangeData(messageHandler, { start: offset, end: offset + length })
      module.HEAPU8.subarray(ptr, ptr + size).set(bytes, offset)
    } catch (error) {
      this.#failure = { error }
      throw error
    }
  }

  /** Runs a call that may read. A read's failure takes the place of whatever the call has made of it. */
  guard<Result>(engineCall: () => Result): Result {
    try {
      if (this.#needsReopening) this.#reopen()
      return engineCall()
    } finally {
      this.#throwFailure()
    }
  }

  /** A change to the document, which must be made again when it is opened afresh. */
  rememberEdit(edit: Command<unknown>) {
    if (this.document.isRangeSupported) this.#edits.push(edit)
  }

  #reopen() {
    this.document.reopen()
    for (const edit of this.#edits) edit(this.document.context)
    this.#needsReopening = false
  }

  #throwFailure() {
    const failure = this.#failure
    if (!failure) return
    this.#failure = undefined
    this.#needsReopening = true
    throw failure.error
  }
}
