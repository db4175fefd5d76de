import { VIEW_HISTORY_KEY } from '@viewer/core/viewerUtils'
import { readStoredRecord } from './readStoredRecord'

const REMEMBERED_DOCUMENTS = 20

/** Storage blocks the page, so it is written after this many milliseconds rather than at every scroll step. */
const WRITE_DELAY = 500

export interface RememberedView {
  page?: number
  /** A percentage, or the name of a preset. */
  zoom?: number | string
  scrollLeft?: number
  scrollTop?: number
  rotation?: number
  sidebarView?: number
  scrollMode?: number
  spreadMode?: number
}

/** Remembers where the user left one document. */
export class ViewHistory {
  readonly #key: string
  #view: RememberedView
  #writeTimer: ReturnType<typeof setTimeout> | null = null

  constructor(fingerprint: string) {
    // With a prefix no key looks like a number, so the keys keep the order in which they were written.
    this.#key = `document-${fingerprint}`
    const stored = readStoredRecord(VIEW_HISTORY_KEY)[this.#key]
    this.#view = typeof stored === 'object' ? { ...stored } : {}
  }

  get view(): RememberedView {
    return this.#view
  }

  update(change: RememberedView) {
    this.#view = { ...this.#view, ...change }
    this.#writeTimer ??= setTimeout(() => this.flush(), WRITE_DELAY)
  }

  /** Writes what is not written yet, keeping what other viewers have stored meanwhile. */
  flush() {
    if (this.#writeTimer === null) return
    clearTimeout(this.#writeTimer)
    this.#writeTimer = null
    const others = Object.entries(readStoredRecord(VIEW_HISTORY_KEY)).filter(([key]) => key !== this.#key)
    const latest = [...others, [this.#key, this.#view]].slice(-REMEMBERED_DOCUMENTS)
    try {
      localStorage.setItem(VIEW_HISTORY_KEY, JSON.stringify(Object.fromEntries(latest)))
    } catch {
      // With storage full or barred the document opens at its start next time.
    }
  }
}
