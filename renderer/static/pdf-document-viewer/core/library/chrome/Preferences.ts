import { GlobalAppOptions, OptionKind } from '@viewer/core/GlobalAppOptions'
import { PREFERENCES_KEY } from '@viewer/core/viewerUtils'
import { readStoredRecord } from './readStoredRecord'

/** The stored preferences as they were when this object was made; a viewer created later may store others. */
export class Preferences {
  readonly #stored = readStoredRecord(PREFERENCES_KEY)

  /** Only preference options with a value of the right type: storage must not name a worker script, say. */
  async getAll(): Promise<Record<string, unknown>> {
    const defaults = new GlobalAppOptions().getAll(OptionKind.PREFERENCE)
    const entries = Object.entries(this.#stored)
    return Object.fromEntries(
      entries.filter(([name, value]) => Object.hasOwn(defaults, name) && typeof value === typeof defaults[name]),
    )
  }
}
