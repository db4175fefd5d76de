/*
 * Connects one document's message channel to the engine. The constructor registers the handlers
 * and then announces the channel; `LoadDocument` later fills `#document`, on which most requests
 * depend. Range requests are served from the remote file and so work before that. A failed load
 * and a destroyed document both end the worker, so a channel is not used for a second document
 * after either.
 */
import { DocManager } from '@engine/DocManager'
import type { EngineConfig } from '@engine/EngineConfig'
import type { EngineDocument } from '@engine/EngineDocument'
import { answerDocumentRequests } from './answerDocumentRequests'
import { createModuleOptions } from './createModuleOptions'
import type { LoadDocumentData, OpenDocumentChannelData } from './EngineWorkerMessage'
import { errorMessage, type MessageEndpoint } from './MessageHandler'
import { PageImageRenderer } from './PageImageRenderer'
import { handlePrefetchPageData } from './ranges/handlePrefetchPageData'
import type { RemoteFile } from './ranges/RemoteFile'
import { readFileRange } from './ranges/readFileRange'
import { WorkerMessageHandler } from './WorkerMessageHandler'

/** The worker's own side of its port. `close` ends the worker. */
export interface WorkerPort extends MessageEndpoint {
  close(): void
}

/** The worker's end of a document's channel, with the document behind it. */
export class DocumentChannel {
  readonly #handler: WorkerMessageHandler
  /**
   * Set only after a load has succeeded and cleared by `#destroy`, so its presence means that
   * requests can be served.
   */
  #document?: EngineDocument

  constructor(
    { docId, appOptions, wordsFileSrc = '' }: OpenDocumentChannelData,
    private readonly port: WorkerPort,
    private readonly file: RemoteFile,
    private readonly config: EngineConfig,
  ) {
    const handler = new WorkerMessageHandler(`${docId}_worker`, docId, port)
    const renderer = new PageImageRenderer(appOptions)
    this.#handler = handler
    handler.on('LoadDocument', (data) => this.#load(data))
    handler.on('DestroyDocument', () => this.#destroy())
    // Before a document is open this changes nothing, yet the request still succeeds. Settings for
    // a document that is still to be loaded come through `config`.
    handler.on('SetEngineConfig', (items) => this.#document?.setConfigItem(items))
    handler.on('GetRange', async ({ begin, end }) => (await readFileRange(file, begin, end)).buffer)
    handler.on('PrefetchPageData', (request) => handlePrefetchPageData(file, request))
    handler.on('LoadWordDictionary', () => this.#loadWordDictionary(wordsFileSrc))
    handler.on('RenderPageImage', (request) => renderer.render(this.#openDocument(), request))
    // Takes a function rather than the document, which does not exist yet when the handlers are
    // registered.
    answerDocumentRequests(handler, () => this.#openDocument())
    // Comes last, so that the other side cannot learn of the channel before its handlers are in
    // place.
    handler.send('DocumentChannelReady', null)
  }

  /**
   * Throwing inside a handler rejects the request on the other side with this message.
   */
  #openDocument(): EngineDocument {
    if (!this.#document) throw new Error('No document is open')
    return this.#document
  }

  async #load({ wasmPath, isDesktopEnv, disableExternalFont, ...options }: LoadDocumentData) {
    try {
      const document = await DocManager.loadDocument({
        ...options,
        moduleOptions: createModuleOptions({ wasmPath, isDesktopEnv, disableExternalFont }, this.file),
        messageHandler: this.#handler,
        config: this.config,
      })
      if (!document) throw new Error('The engine module could not be fetched')
      // A document object without a handle means that the engine ran but could not open the file,
      // for instance for a wrong password. `lastError` then holds the reason.
      if (!document.handle) throw new Error(document.lastError)
      // The file's buffer is tied to the document before `#document` is set and `DocumentLoaded`
      // is sent, so no request reaches a document without it.
      this.file.buffer.initializeProxy(document, this.file.chunks)
      this.#document = document
      this.#handler.send('DocumentLoaded', null)
    } catch (error) {
      console.error(error)
      // Must be posted before the port closes, as nothing can be sent afterwards.
      this.#handler.send('DocumentFailed', { message: errorMessage(error) })
      this.port.close()
    }
  }

  /** A relative address counts from the worker's script. */
  async #loadWordDictionary(address: string) {
    if (!address) throw new Error('The word list has no address')
    const response = await fetch(address)
    if (!response.ok) throw new Error(`The word list's server answered with status ${response.status}`)
    const words = await response.text()
    // The words go over as UTF-8 with a closing zero byte: "ab" becomes 97, 98, 0. The document is
    // looked up only after the download, so the request fails if it has been destroyed meanwhile.
    this.#openDocument().loadTextSegment(() => new TextEncoder().encode(`${words}\0`))
  }

  #destroy() {
    // After this handler's answer has been posted, and before the next message.
    queueMicrotask(() => this.port.close())
    // The closing is already queued at this point, so the worker ends even if this call throws.
    this.#document?.destroy()
    this.#document = undefined
  }
}
