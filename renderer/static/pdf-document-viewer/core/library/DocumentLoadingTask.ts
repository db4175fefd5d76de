import type { PrefetchRequest } from '@viewer/worker/EngineWorkerMessage'
import { createCapability } from '../viewerUtils'
import { waitAtMost } from '../waitAtMost'
import { DEFAULT_CHUNK_SIZE, type DocumentParameters } from './DocumentParameters'
import { LibraryRangeFeed } from './LibraryRangeFeed'
import { LoadedDocumentProxy } from './LoadedDocumentProxy'
import { getDocument, PDFDataRangeTransport, type PDFDocumentProxy, PDFWorker } from './pdfLibrary'
import { RangeLoader } from './RangeLoader'
import {
  type DocumentSource,
  type ProgressListener,
  type RangedSource,
  requestDocumentSource,
} from './requestDocumentSource'

/** Time for the library to give back its fonts. It never answers while it waits for bytes. */
const TIDY_UP_LIMIT_MS = 300

let lastTaskNumber = 0

/** Opens one document in the PDF library, with a worker of its own, and owns the loading of its bytes. */
export class DocumentLoadingTask {
  readonly docId = `d${++lastTaskNumber}`
  readonly url?: string
  readonly createPDFPageProxy: DocumentParameters['createPDFPageProxy']
  /** How the file arrives: whole, or by ranges. */
  readonly source: Promise<DocumentSource>
  /** The last password given to the library; once the document is open, the one that opened it. */
  password?: string

  /** Answer with a password, or with an error to give up. */
  onPassword?: (update: (password: string | Error) => void, reason: number) => void
  onProgress?: ProgressListener
  /** A failure after the document has opened. One before that rejects `promise`. */
  onError?: (error: unknown) => void
  /** Awaited before the library reads its first range. */
  beforeFirstRange?: () => Promise<void>

  readonly #opened = createCapability<PDFDocumentProxy>()
  readonly #lifetime = new AbortController()
  readonly #waitingForRanges = new Set<(error: unknown) => void>()
  readonly #chunkSize: number
  #isOpen = false
  #worker?: Worker
  #libraryWorker?: PDFWorker
  #libraryTask?: ReturnType<typeof getDocument>
  #loader?: RangeLoader
  #feed?: LibraryRangeFeed
  #released?: Promise<void>

  /** True from the call of `destroy` on. Failures that follow from it are not worth showing. */
  destroyed = false

  constructor(parameters: DocumentParameters) {
    this.url = parameters.url
    this.password = parameters.password
    this.createPDFPageProxy = parameters.createPDFPageProxy
    this.#chunkSize = parameters.rangeChunkSize || DEFAULT_CHUNK_SIZE
    // the worker starts while the first request is under way
    const libraryWorker = this.#startWorker(parameters)
    this.source = requestDocumentSource(parameters, this.#lifetime.signal, (progress) => this.onProgress?.(progress))
    this.#open(parameters, libraryWorker).catch((error: unknown) => this.#giveUp(error))
    // closing a document that nobody waits for is no unhandled failure
    this.promise.catch(() => {})
  }

  get promise(): Promise<PDFDocumentProxy> {
    return this.#opened.promise
  }

  /** The bytes [start, end) of a file that is loaded by ranges, as a view that must not be changed. */
  async getRangeData({ start, end }: { start: number; end: number }): Promise<Uint8Array> {
    return (await this.#getLoader()).read(start, end)
  }

  async prefetchPageData(request: PrefetchRequest): Promise<void> {
    await (await this.#getLoader()).prefetch(request)
  }

  /** Settles as `request` to the library does, or fails as soon as a range that the library waits for does. */
  unlessRangeFails<T>(request: Promise<T>): Promise<T> {
    this.#feed?.retryFailedRanges()
    return new Promise((resolve, reject) => {
      this.#waitingForRanges.add(reject)
      request.then(resolve, reject).finally(() => this.#waitingForRanges.delete(reject))
    })
  }

  /** Rejects `promise` while that is possible, and tells `onError` afterwards. */
  fail(error: unknown) {
    if (this.#lifetime.signal.aborted) return
    if (this.#isOpen) this.onError?.(error)
    else this.#giveUp(error)
  }

  /** Ends the requests and the worker, whatever they are waiting for. */
  destroy(): Promise<void> {
    this.destroyed = true
    return this.#giveUp(new Error('Loading aborted'))
  }

  #startWorker({ workerSrc, verbosity }: DocumentParameters): PDFWorker {
    const worker = new Worker(workerSrc, { type: 'module' })
    const onError = () => this.fail(new Error("The PDF library's worker failed"))
    worker.addEventListener('error', onError, { signal: this.#lifetime.signal })
    this.#worker = worker
    this.#libraryWorker = PDFWorker.create({ port: worker, verbosity })
    return this.#libraryWorker
  }

  async #open(parameters: DocumentParameters, worker: PDFWorker) {
    const source = await this.source
    const range = source.isRangeSupported
      ? await this.#startRangeFeed(source, parameters)
      : new PDFDataRangeTransport(source.bytes.length, source.bytes.slice(), true, source.filename)
    this.#lifetime.signal.throwIfAborted()

    const { url: _url, data: _data, cMapUrl, standardFontDataUrl, ...forLibrary } = parameters
    this.#libraryTask = getDocument({
      // the browser's decoder heeds the colour profile inside a JPEG, which a PDF ignores; Chromium 126 shows it black
      isImageDecoderSupported: false,
      ...forLibrary,
      // an option store holds the empty text for "not set", which the library refuses
      cMapUrl: cMapUrl || undefined,
      standardFontDataUrl: standardFontDataUrl || undefined,
      worker,
      range,
      rangeChunkSize: this.#chunkSize,
      disableRange: !source.isRangeSupported,
      disableStream: source.isRangeSupported && !source.stream,
    })
    if (source.isRangeSupported) this.#libraryTask.onProgress = this.#reportProgress
    this.#libraryTask.onPassword = this.#askForPassword

    const document = await this.#libraryTask.promise
    this.#lifetime.signal.throwIfAborted()
    this.#isOpen = true
    this.#opened.resolve(parameters.createDocumentProxy?.(document, this) ?? new LoadedDocumentProxy(document, this))
  }

  async #startRangeFeed(source: RangedSource, { readRange }: DocumentParameters): Promise<LibraryRangeFeed> {
    const feed = new LibraryRangeFeed(source, {
      readRange: readRange ?? (({ begin, end }) => this.getRangeData({ start: begin, end })),
      onFailure: (error) => {
        this.#rejectWaiting(error)
        this.fail(error)
      },
      signal: this.#lifetime.signal,
    })
    this.#feed = feed
    if (source.stream) this.#pourStream(source.stream, feed, readRange ? undefined : await this.#getLoader())
    await this.beforeFirstRange?.()
    if (!source.stream) feed.preloadEnds(this.#chunkSize)
    return feed
  }

  async #pourStream(stream: ReadableStream<Uint8Array>, feed: LibraryRangeFeed, loader?: RangeLoader) {
    try {
      const write = (piece: Uint8Array) => {
        loader?.append(piece)
        feed.onDataProgressiveRead(piece)
      }
      // Safari can't loop over a stream.
      await stream.pipeTo(new WritableStream({ write }))
    } catch (error) {
      // no failure of the document: what is missing is still fetched by ranges when it is read
      if (!this.#lifetime.signal.aborted) console.warn(error)
    }
  }

  async #getLoader(): Promise<RangeLoader> {
    const source = await this.source
    this.#lifetime.signal.throwIfAborted()
    if (!source.isRangeSupported) throw new Error('The document is not loaded by ranges')
    this.#loader ??= new RangeLoader(source, this.#chunkSize, this.#lifetime.signal)
    return this.#loader
  }

  readonly #reportProgress: ProgressListener = (progress) => this.onProgress?.(progress)

  readonly #askForPassword = (update: (password: string | Error) => void, reason: number) => {
    if (!this.onPassword) return update(new Error('No password given'))
    this.onPassword((password) => {
      if (typeof password === 'string') this.password = password
      update(password)
    }, reason)
  }

  #rejectWaiting(error: unknown) {
    for (const reject of this.#waitingForRanges) reject(error)
    this.#waitingForRanges.clear()
  }

  #giveUp(reason: unknown): Promise<void> {
    this.#opened.reject(reason)
    this.#lifetime.abort(reason)
    this.#released ??= this.#release()
    return this.#released
  }

  async #release() {
    this.#loader = undefined
    // while it opens a document the library has nothing to give back, and its worker fails when told to stop
    if (!this.#isOpen) this.#worker?.terminate()
    const tidiedUp = this.#libraryTask?.destroy()
    if (tidiedUp) await waitAtMost(this.#isOpen ? TIDY_UP_LIMIT_MS : 0, tidiedUp)
    this.#libraryWorker?.destroy()
    this.#worker?.terminate()
  }
}
