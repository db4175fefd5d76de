import { existsSync, readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { BUILT_VIEWER } from '@viewer/plugin/copy'
import { serveHttp } from './serveHttp'

const VIEWER_FILES = '/static/pdf-document-viewer/'

export interface DocumentServer {
  address: string
  /** What happens to each answer from now on, halfway through its body. */
  fault?: 'breaks off' | 'falls silent'
  /** What the server sends from now on in place of what was asked for: an error page, or too little. */
  wrongAnswer?: 404 | 500 | 'half a range'
  /** Every request for a document: its method, and its range if it has one. */
  requests: string[]
  /** Bytes sent in answer to range requests. */
  rangeBytes: number
}

export interface DocumentServerOptions {
  /** Isolates the page from other origins, which gives it memory shared between threads. */
  sharedMemory?: boolean
  ranges?: boolean
}

/** An empty page, the viewer's resources and the given files by path, until the running test ends. */
export async function serveDocuments(
  files: Record<string, Uint8Array>,
  { sharedMemory = false, ranges = true }: DocumentServerOptions = {},
): Promise<DocumentServer> {
  const server: DocumentServer = { address: '', requests: [], rangeBytes: 0 }

  function sendDocument(file: Uint8Array, { method, headers }: IncomingMessage, response: ServerResponse) {
    server.requests.push([method, headers.range].join(' ').trim())
    if (typeof server.wrongAnswer === 'number') return void response.writeHead(server.wrongAnswer).end('Error page')
    const range = ranges ? headers.range?.match(/\d+/g)?.map(Number) : undefined
    if (range && server.wrongAnswer) range[1] = (range[0] + range[1]) >> 1
    const body = range ? file.subarray(range[0], range[1] + 1) : file
    if (ranges) response.setHeader('Accept-Ranges', 'bytes')
    if (range) {
      server.rangeBytes += body.length
      response.setHeader('Content-Range', `bytes ${range[0]}-${range[0] + body.length - 1}/${file.length}`)
    }
    response.writeHead(range ? 206 : 200, { 'Content-Length': body.length, 'Cache-Control': 'no-store' })
    const { fault } = server
    if (!fault || method === 'HEAD') response.end(body)
    else response.write(body.subarray(0, body.length / 2), () => fault === 'breaks off' && response.destroy())
  }

  server.address = await serveHttp((request, response) => {
    const { pathname } = new URL(request.url ?? '', 'http://localhost')
    if (sharedMemory) {
      response.setHeader('Cross-Origin-Opener-Policy', 'same-origin')
      response.setHeader('Cross-Origin-Embedder-Policy', 'require-corp')
    }
    const resource = join(BUILT_VIEWER, pathname.slice(VIEWER_FILES.length))
    if (pathname in files) sendDocument(files[pathname], request, response)
    else if (pathname === '/') response.setHeader('Content-Type', 'text/html').end('<!doctype html><body>')
    else if (!pathname.startsWith(VIEWER_FILES) || !existsSync(resource)) response.writeHead(404).end()
    else {
      const type = pathname.endsWith('.wasm') ? 'application/wasm' : 'text/javascript'
      response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'max-age=3600' }).end(readFileSync(resource))
    }
  })
  return server
}
