import { RecentKeyCache } from '../RecentKeyCache'

/** Some bytes of a font, named without its leading "@". */
export interface FontWindow {
  name: string
  offset: number
  length: number
}

const CACHE_SIZE = 5

/** The font windows that were served last. */
export class FontDataCache extends RecentKeyCache<Uint8Array> {
  constructor() {
    super(CACHE_SIZE)
  }

  readFromCache(window: FontWindow): Uint8Array | undefined {
    return this.get(keyOf(window))
  }

  addToCache(window: FontWindow, bytes: Uint8Array) {
    this.set(keyOf(window), bytes)
  }
}

function keyOf({ name, offset, length }: FontWindow): string {
  return `${offset}:${length}:${name}`
}
