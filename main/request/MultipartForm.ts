import { randomUUID } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { BridgeFormEntry } from '@bridge/types'
import mime from 'mime'

/** Bytes handed to the request at a time: few enough calls, and fine enough steps of progress. */
const CHUNK_SIZE = 256 * 1024

type Piece = Buffer | { path: string; length: number }

/** A multipart body whose size is known beforehand and whose files stay on disk until their turn comes. */
export class MultipartForm {
  readonly size: number

  private constructor(
    readonly contentType: string,
    private readonly pieces: Piece[],
  ) {
    this.size = pieces.reduce((sum, piece) => sum + piece.length, 0)
  }

  /** Rejects when a file is not there, so that nothing of such a form is sent. */
  static async from(entries: BridgeFormEntry[]): Promise<MultipartForm> {
    const boundary = `----${randomUUID()}`
    const parts = (await Promise.all(entries.map(toPart))).filter((part) => part !== undefined)
    const pieces = parts.flatMap(({ head, body }) => [
      Buffer.from(`--${boundary}\r\n${head}\r\n\r\n`),
      body,
      Buffer.from('\r\n'),
    ])
    pieces.push(Buffer.from(`--${boundary}--\r\n`))
    return new MultipartForm(`multipart/form-data; boundary=${boundary}`, pieces)
  }

  async *chunks(): AsyncGenerator<Buffer> {
    for (const piece of this.pieces) {
      if ('path' in piece) yield* readWhole(piece.path, piece.length)
      else for (let at = 0; at < piece.length; at += CHUNK_SIZE) yield piece.subarray(at, at + CHUNK_SIZE)
    }
  }
}

async function toPart(entry: BridgeFormEntry): Promise<{ head: string; body: Piece } | undefined> {
  const disposition = `Content-Disposition: form-data; name="${escapeName(entry.key)}"`
  if (!entry.isFile) return { head: disposition, body: Buffer.from(String(entry.value)) }

  const fileHead = (name: string, type?: string) =>
    `${disposition}; filename="${escapeName(name)}"\r\n` +
    `Content-Type: ${type?.replace(/[\r\n]/g, '') || mime.getType(name) || 'application/octet-stream'}`
  if ('path' in entry && entry.path) {
    const { size } = await stat(entry.path)
    return { head: fileHead(entry.name ?? basename(entry.path)), body: { path: entry.path, length: size } }
  }
  if ('buffer' in entry && entry.buffer) return { head: fileHead(entry.name, entry.type), body: toBuffer(entry.buffer) }
  return undefined
}

/** Writes a name as browsers do, so that it cannot end its header or start another. */
function escapeName(name: string): string {
  return name.replace(/["\r\n]/g, encodeURIComponent)
}

/** A file that is being saved while it is sent must fail the upload rather than arrive in part. */
async function* readWhole(path: string, length: number): AsyncGenerator<Buffer> {
  const file = createReadStream(path, { highWaterMark: CHUNK_SIZE })
  yield* file
  if (file.bytesRead !== length) throw new Error(`${basename(path)} changed while it was being sent`)
}

/** A buffer over the same memory, not a copy. */
export function toBuffer(bytes: ArrayBuffer | Uint8Array): Buffer {
  return ArrayBuffer.isView(bytes) ? Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength) : Buffer.from(bytes)
}
