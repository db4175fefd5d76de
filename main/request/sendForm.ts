import type { MultipartForm } from './MultipartForm'
import type { NetRequest } from './NetRequest'

const PROGRESS_INTERVAL_MS = 100

/**
 * Electron holds a body in memory in order to announce its length, which every server understands. Above this size
 * that costs too much, and the form goes out in chunked encoding.
 */
const MAX_BUFFERED_FORM = 32 * 1024 * 1024

/**
 * Writes a form into a request, no faster than the network takes it, and samples the progress.
 * `signal` ends both; a write into a request that has ended may never be called back.
 */
export async function sendForm(
  request: NetRequest,
  form: MultipartForm,
  signal: AbortSignal,
  onProgress?: (progress: { loaded: number; total: number }) => void,
) {
  const chunked = form.size > MAX_BUFFERED_FORM
  request.chunkedEncoding = chunked
  let written = 0

  if (onProgress) {
    const timer = setInterval(() => {
      // the request measures only a body of announced length
      const loaded = chunked ? written : request.getUploadProgress().current
      if (loaded) onProgress({ loaded, total: form.size })
      if (loaded === form.size) clearInterval(timer)
    }, PROGRESS_INTERVAL_MS)
    signal.addEventListener('abort', () => clearInterval(timer))
  }

  let resume = () => {}
  signal.addEventListener('abort', () => resume())
  for await (const chunk of chunked ? form.chunks() : inOnePiece(form)) {
    if (signal.aborted) return
    await new Promise<void>((resolve) => {
      resume = resolve
      request.write(chunk, undefined, resolve)
    })
    written += chunk.length
  }
  if (!signal.aborted) request.end()
}

/** Electron joins a body that it holds back anew at each write, which takes time in the square of its size. */
async function* inOnePiece(form: MultipartForm): AsyncGenerator<Buffer> {
  const chunks: Buffer[] = []
  for await (const chunk of form.chunks()) chunks.push(chunk)
  yield Buffer.concat(chunks)
}
