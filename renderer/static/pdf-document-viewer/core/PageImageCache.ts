import { RecentKeyCache } from '@engine/RecentKeyCache'

/** A viewer's most recent page images. It owns them: an image that leaves the cache is closed. */
export class PageImageCache extends RecentKeyCache<ImageBitmap> {
  constructor(cacheSize = 10) {
    super(cacheSize)
  }

  override set(key: string, image: ImageBitmap) {
    const replaced = this.get(key)
    super.set(key, image)
    if (replaced !== image) replaced?.close()
  }

  override delete(key: string) {
    this.get(key)?.close()
    super.delete(key)
  }

  /** Drops the images of one page, counted from 1, at every size and rotation. */
  removePageCache(pageNumber: number) {
    this.#deleteStartingWith(`${pageNumber - 1}_`)
  }

  clear() {
    this.#deleteStartingWith('')
  }

  #deleteStartingWith(prefix: string) {
    this.recentKeys = []
    for (const key of this.entries.keys()) {
      if (key.startsWith(prefix)) this.delete(key)
    }
  }
}
