import type { EngineFileSystem } from '../EngineModule'
import { ChunkLoader } from './ChunkLoader'
import type { ByteSource } from './FileAccess'

/** Files that stand for addresses. Reading is synchronous, as PDFium needs it. */
export class LazyFileSystem implements EngineFileSystem {
  readonly #urls = new Map<string, string>()

  add(folder: string, name: string, url: string) {
    this.#urls.set(`${folder.replace(/\/$/, '')}/${name}`, url)
  }

  /** Reads a whole file. A path without an address is looked for on the disk, where the thread has one. */
  readFile(path: string): Uint8Array {
    if (this.#urls.has(path)) {
      const file = this.open(path)
      return file.read(0, file.size)
    }
    const disk = globalThis.process?.getBuiltinModule?.('node:fs')
    if (!disk) throw new Error(`There is no file ${path}`)
    return disk.readFileSync(path)
  }

  open(path: string): ByteSource {
    const url = this.#urls.get(path)
    if (!url) throw new Error(`There is no file ${path}`)
    const size = Number(request('HEAD', url).getResponseHeader('Content-Length') ?? Number.NaN)
    if (!Number.isInteger(size)) throw new Error(`The server does not tell the size of ${path}`)

    const bytes = new Uint8Array(size)
    let isComplete = false
    const chunks = new ChunkLoader(size, (offset, length) => {
      if (isComplete) return
      const body = request('GET', url, `bytes=${offset}-${offset + length - 1}`).responseText
      isComplete = body.length === size
      if (!isComplete && body.length !== length) throw new Error(`The server sent a wrong part of ${path}`)
      const start = isComplete ? 0 : offset
      for (let index = 0; index < body.length; index++) bytes[start + index] = body.charCodeAt(index)
    })
    return {
      size,
      read(offset, length) {
        chunks.ensure(offset, length)
        return bytes.subarray(offset, offset + length)
      },
    }
  }
}

function request(method: string, url: string, range?: string): XMLHttpRequest {
  const xhr = new XMLHttpRequest()
  xhr.open(method, url, false)
  // The page thread may not ask for bytes synchronously; in this encoding each character's low half is one.
  xhr.overrideMimeType('text/plain; charset=x-user-defined')
  if (range) xhr.setRequestHeader('Range', range)
  xhr.send()
  if (xhr.status < 200 || xhr.status > 299) throw new Error(`The server answered with status ${xhr.status}`)
  return xhr
}
