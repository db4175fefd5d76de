import type { EngineFileSystem, EngineModule, FontProvider } from '@platform/pdf-engine/EngineModule'
import { readUtf8 } from '../commands/memory'
import { copyToHeapWithLength } from './copyToHeapWithLength'
import { FontDataCache } from './FontDataCache'
import { fetchBytesSync } from './fetchBytesSync'
import { formatFontList, type SystemFontEntry } from './formatFontList'

export interface RemoteFontOptions {
  /** Address of the font list, when it is not the font server's own. */
  systemFontListURL?: string
  fontHostServer?: string
  /** Serves when `fontHostServer` is empty. */
  defaultFontServer?: string
  /** Fonts that the caller knows itself; they take the place of the list. */
  systemFontsData?: SystemFontEntry[]
}

/** Shared by all modules of the thread. */
const cache = new FontDataCache()

/** Serves the fonts of a font server and, under names that begin with "@", those of the user's machine. */
export class RemoteFontUtils implements FontProvider {
  constructor(private readonly options: RemoteFontOptions) {}

  getFontHostServer(): string {
    return this.options.fontHostServer || this.options.defaultFontServer || ''
  }

  getFontList(module: EngineModule, lengthCell: number): number {
    const list = logFailure(() => this.#readList())
    return list ? copyToHeapWithLength(module, list, lengthCell) : 0
  }

  /** Leaves the window of the font at `destination`, or zeros. */
  getFontData(
    module: EngineModule,
    fileSystem: EngineFileSystem,
    namePtr: number,
    nameLength: number,
    destination: number,
    offset: number,
    length: number,
  ) {
    const fontName = readUtf8(module, namePtr, nameLength)
    const window = { name: fontName.replace(/^@/, ''), offset, length }
    let bytes = cache.readFromCache(window)
    if (!bytes) {
      const font = logFailure(() => this.#readFont(fontName, module, fileSystem))
      if (font && offset >= 0 && offset + length <= font.length) {
        bytes = font.slice(offset, offset + length)
        cache.addToCache(window, bytes)
      }
    }
    if (bytes) module.HEAPU8.set(bytes, destination)
    else module.HEAPU8.fill(0, destination, destination + length)
  }

  #readList(): Uint8Array | undefined {
    const { systemFontsData, systemFontListURL } = this.options
    if (systemFontsData) return new TextEncoder().encode(formatFontList(systemFontsData))
    return systemFontListURL ? fetchBytesSync(systemFontListURL) : this.#fetchFromServer('/fonts.info')
  }

  #readFont(fontName: string, { isDesktopEnv }: EngineModule, fileSystem: EngineFileSystem): Uint8Array | undefined {
    if (!fontName.startsWith('@')) return this.#fetchFromServer(fontName)
    const path = fontName.slice(1)
    const { systemFontsData } = this.options
    if (systemFontsData) {
      const entry = systemFontsData.find((font) => font.path === path)
      return entry && (entry.dataBuffer ?? readLocalFontFile(path, fileSystem))
    }
    if (!isDesktopEnv) return this.#fetchFromServer(path)
    // The list separates its fields by ":", so a web address stands there with "@" for "://".
    return path.includes('@') ? fetchBytesSync(path.replace('@', '://')) : readLocalFontFile(path, fileSystem)
  }

  #fetchFromServer(path: string): Uint8Array | undefined {
    const server = this.getFontHostServer()
    return server ? fetchBytesSync(server + path) : undefined
  }
}

function readLocalFontFile(path: string, fileSystem: EngineFileSystem): Uint8Array | undefined {
  return path.startsWith('useBrowserApi') ? undefined : fileSystem.readFile(path)
}

/** The engine calls in the middle of its work, where no exception may pass. */
function logFailure<Result>(read: () => Result): Result | undefined {
  try {
    return read()
  } catch (error) {
    // Later: ending a worker fails the request that it waits for, which is no news. Its timers never run.
    setTimeout(() => console.error(error))
    return undefined
  }
}
