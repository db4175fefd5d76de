import type { EngineConfig } from '@engine/EngineConfig'
import type { MessageAnswer, MessageData, MessageName, RangeRequest } from '../worker/EngineWorkerMessage'
import { MessageHandler } from '../worker/MessageHandler'
import { refuseRange, serveRange } from '../worker/sharedRange'
import { EngineRequests } from './EngineRequests'
import {
  createInitEngineData,
  createLoadDocumentData,
  createOpenChannelData,
  toAbsoluteAddress,
} from './engineMessages'
import type { GlobalAppOptions } from './GlobalAppOptions'
import type { DocumentLoadingTask } from './library/DocumentLoadingTask'
import { cachePassword } from './passwordCache'
import { JsonPrefetchStrategy } from './prefetch'
import { createCapability, PrefetchStrategy } from './viewerUtils'
import { waitAtMost } from './waitAtMost'

/** Time for the worker to close its document. One that is stuck in a read is ended without its answer. */
const DESTROY_LIMIT_MS = 300

/** The viewer's end of the channels to one engine worker, for one document. */
export class TormelTransport extends EngineRequests {
  readonly workerIsReady = createCapability<null>()
  docHandler: MessageHandler | null = null
  prefetchStrategy: JsonPrefetchStrategy | null = null
  /** True once the transport is being destroyed or its engine has failed. */
  closed = false

  readonly #channelReady = createCapability<MessageHandler>()
  readonly #documentLoaded = createCapability<MessageHandler>()
  readonly #lifetime = new AbortController()
  #loadingTask?: DocumentLoadingTask
  #engineFailure?: Error
  #destroyed?: Promise<void>

  constructor(
    readonly messageHandler: MessageHandler,
    readonly appOptions: GlobalAppOptions,
  ) {
    super()
    // a stage that is never reached fails the requests that wait for it, and there may be none
    for (const stage of this.#stages) stage.promise.catch(() => {})

    messageHandler.on('EngineReady', () => this.workerIsReady.resolve(null))
    messageHandler.on('EngineFailed', ({ message }) => this.#failEngine(message))
    this.worker?.addEventListener('error', this.#onWorkerError, { signal: this.#lifetime.signal })
    try {
      messageHandler.send('InitEngine', createInitEngineData(appOptions, appOptions.get('defaultUrl')))
    } catch (error) {
      this.#failEngine(String(error))
    }

    const getPageData = appOptions.get('prefetchPageData')
    if (appOptions.get('prefetchStrategy') === PrefetchStrategy.USE_JSON && typeof getPageData === 'function') {
      this.prefetchStrategy = new JsonPrefetchStrategy(this, getPageData)
    }
  }

  get worker(): Worker | null {
    const port = this.messageHandler.comObj
    return port instanceof Worker ? port : null
  }

  /** Settles when the document is open in the engine or never will be. It does not reject. */
  get idPdfiumReady(): Promise<unknown> {
    return Promise.allSettled([this.#channelReady.promise, this.#documentLoaded.promise])
  }

  /** The engine opens the task's document as soon as the PDF library has. */
  set loadingTask(task: DocumentLoadingTask) {
    if (this.#loadingTask) throw new Error('there is already a loadingTask')
    this.#loadingTask = task
    if (this.#engineFailure) task.fail(this.#engineFailure)

    // the list of page data describes the file at the default address and no other
    if (!this.#isDefaultDocument(task)) this.prefetchStrategy = null
    const strategy = this.prefetchStrategy
    if (strategy) {
      strategy.setLoadingTask(task)
      task.beforeFirstRange = () => strategy.ensureFirstView()
    }

    task.promise.catch((error: unknown) => this.#close(error))
    this.#openDocument(task).catch((error: unknown) => {
      if (!this.closed) task.fail(error)
      this.#close(error)
    })
  }

  /** Resolves when the request is sent: the worker loads the word dictionary on its own. */
  async loadDocSegment(): Promise<void> {
    const channel = await this.#documentLoaded.promise
    channel.sendWithPromise('LoadWordDictionary').catch((error: unknown) => {
      if (!this.closed) console.error(error)
    })
  }

  /** Applies to the open document, and to one that the worker has yet to open. */
  async setWasmConfig(config: Partial<EngineConfig>): Promise<void> {
    this.messageHandler.send('SetEngineConfig', config)
    await this.ask('SetEngineConfig', config)
  }

  /** Ends the worker in whatever state it is. Requests that still wait, and later ones, fail. */
  destroyLibrary(): Promise<void> {
    this.#destroyed ??= this.#destroy()
    return this.#destroyed
  }

  protected async ask<Name extends MessageName>(name: Name, data: MessageData<Name>): Promise<MessageAnswer<Name>> {
    return (await this.#documentLoaded.promise).sendWithPromise<MessageName>(name, data)
  }

  protected async askEarly<Name extends MessageName>(
    name: Name,
    data: MessageData<Name>,
  ): Promise<MessageAnswer<Name>> {
    return (await this.#channelReady.promise).sendWithPromise<MessageName>(name, data)
  }

  get #stages() {
    return [this.workerIsReady, this.#channelReady, this.#documentLoaded]
  }

  #isDefaultDocument({ url }: DocumentLoadingTask): boolean {
    return url !== undefined && toAbsoluteAddress(url) === toAbsoluteAddress(this.appOptions.get('defaultUrl'))
  }

  async #openDocument(task: DocumentLoadingTask) {
    const { appOptions, messageHandler } = this
    const isDefault = this.#isDefaultDocument(task)
    // told first, or a worker that loads ranges by itself would read them from the default address
    if (task.url && !isDefault) {
      await this.workerIsReady.promise
      messageHandler.send('InitEngine', createInitEngineData(appOptions, task.url))
    }
    // Before the engine is ready: the library's ranges may come through this channel, and need not wait for it.
    messageHandler.send('OpenDocumentChannel', createOpenChannelData(appOptions, task.docId, isDefault))
    this.#openChannel(task)

    const [source, channel] = await Promise.all([
      task.source,
      this.#channelReady.promise,
      task.promise,
      this.workerIsReady.promise,
    ])
    if (task.destroyed) throw new Error('Loading aborted')
    const { url, password = '' } = task
    if (url && password && appOptions.get('enableCachePassword')) cachePassword({ url, password })
    const load = createLoadDocumentData(appOptions, source, password)
    channel.send('LoadDocument', load, [load.data.buffer])
  }

  #openChannel(task: DocumentLoadingTask) {
    const channel = new MessageHandler(task.docId, `${task.docId}_worker`, this.messageHandler.comObj)
    this.docHandler = channel
    channel.on('DocumentChannelReady', () => this.#channelReady.resolve(channel))
    channel.on('DocumentLoaded', () => this.#documentLoaded.resolve(channel))
    channel.on('DocumentFailed', ({ message }) => this.#failEngine(message))
    channel.on('RequestSharedRange', (request) => this.#answerSharedRange(task, request))
  }

  /** The worker's thread is blocked until this releases it, so every path does, and none asks the worker. */
  async #answerSharedRange(task: DocumentLoadingTask, request: RangeRequest) {
    try {
      serveRange(request, await task.getRangeData(request))
    } catch (error) {
      refuseRange(request)
      task.fail(error)
    }
  }

  /** Once the engine runs, an uncaught error in the worker does not end it. */
  readonly #onWorkerError = () => {
    if (!this.workerIsReady.settled) this.#failEngine('The engine worker could not be started')
  }

  #failEngine(message: string) {
    if (this.closed) return
    this.#engineFailure = new Error(message)
    this.#loadingTask?.fail(this.#engineFailure)
    this.#close(this.#engineFailure)
  }

  async #destroy() {
    const isOpen = this.#documentLoaded.settled && !this.closed
    this.closed = true
    if (isOpen) await waitAtMost(DESTROY_LIMIT_MS, this.ask('DestroyDocument', undefined))
    this.#close(new Error('The document is closed'))
  }

  #close(reason: unknown) {
    const error = reason instanceof Error ? reason : new Error(String(reason))
    this.closed = true
    for (const stage of this.#stages) stage.reject(error)
    this.docHandler?.destroy(error)
    this.messageHandler.destroy(error)
    this.#lifetime.abort()
    this.worker?.terminate()
  }
}
