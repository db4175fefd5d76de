import { readFile } from 'node:fs/promises'
import { join, posix } from 'node:path'
import mime from 'mime'

export const SCHEME = 'tavrelle'
export const SCHEME_ORIGIN = `${SCHEME}://.`

const PAGES = new Map([
  ['/', '/index.html'],
  ['/index', '/index.html'],
  ['/static/loading', '/static/loading/index.html'],
])

/** The demo's files have no extension to tell their type by. */
const DEMO_JSON = /^\/static\/data\/demo\/(info|data|syllabus[12])$/
const DEMO_PDF = /^\/static\/data\/demo\/pdf[12]$/

/**
 * The file below `pagesDir` that an address's path names, still percent-encoded as it came.
 * Nothing for a path that hides a separator or cannot be decoded.
 */
export function resolvePageFile(pagesDir: string, encodedPath: string): { file: string; type: string } | undefined {
  if (/%2f|%5c|%00|\\/i.test(encodedPath)) return undefined
  let decoded: string
  try {
    decoded = decodeURIComponent(encodedPath)
  } catch {
    return undefined
  }
  // joined to the root first, where ".." has nowhere to climb
  const normalised = posix.join('/', decoded)
  const path = PAGES.get(normalised) ?? normalised
  return { file: join(pagesDir, path), type: contentType(path) }
}

function contentType(path: string): string {
  if (DEMO_JSON.test(path)) return 'application/json'
  if (DEMO_PDF.test(path)) return 'application/pdf'
  return mime.getType(path) ?? 'application/octet-stream'
}

/**
 * A page runs our own scripts and no others, whatever markup a document or a server gets into it. The scheme is named
 * as well, since its host "." is none that a policy knows.
 */
const SCRIPT_POLICY = `script-src 'self' ${SCHEME}: 'wasm-unsafe-eval'; worker-src 'self' ${SCHEME}: blob:`

/** Answers an address of the private scheme from the files of `pagesDir`. */
export async function servePage(pagesDir: string, address: string): Promise<Response> {
  const found = resolvePageFile(pagesDir, new URL(address).pathname)
  if (!found) return new Response(null, { status: 400 })
  const body = await readFile(found.file).catch(() => undefined)
  if (!body) return new Response(null, { status: 404 })
  const headers = { 'content-type': found.type, 'content-length': String(body.length) }
  const isPage = found.type === 'text/html'
  return new Response(body, { headers: { ...headers, ...(isPage && { 'content-security-policy': SCRIPT_POLICY }) } })
}
