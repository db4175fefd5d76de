import type { EngineModule } from '@platform/pdf-engine/EngineModule'
import type { CommandName, CommandResults } from './commands/buildCommands'
import type { CommandDescriptor, CustomCommand, NamedCommand } from './commands/CommandsManager'
import { freeAll, withBytes, withText } from './commands/memory'
import { describeEngineError } from './describeEngineError'
import type { ElementBlockInfo } from './ElementBlockInfo'
import { DEFAULT_ENGINE_CONFIG, type EngineConfig } from './EngineConfig'
import type { PooledModule } from './EngineModuleFactory'
import { EnginePage, requirePage } from './EnginePage'
import type { Command, ExecuteContext } from './ExecuteContext'
import type { LoadDocumentOptions } from './LoadDocumentOptions'
import { RangeReader } from './RangeReader'
import type { TormelSDK } from './TormelSDK'

/** A lazy document has no bytes in memory; its block only gives it an id. */
const LAZY_BLOCK_SIZE = 10

/** The commands that change the document. */
const EDITS: readonly CommandName[] = ['setDocAnnotations', 'setDocBookmarks']

interface OpenOptions {
  module: EngineModule
  size: number
  enableLoadLinearizedPdf?: boolean
  password: string
  url: string
  docId: number
}

/** An open PDF: its bytes in the module's memory and every engine object that has been opened over them. */
export class EngineDocument {
  /** Address of the document's bytes. */
  ptr = 0
  /** 0 when the engine did not open the document. */
  handle = 0
  /** The layout document. */
  tormelDoc?: number
  /** Gives the word list as zero-ended UTF-8. */
  getChars?: () => Uint8Array
  destroyed = false
  readonly length: number
  readonly pages = new Map<number, EnginePage>()
  readonly elementBlocks = new Map<number, ElementBlockInfo[]>()
  readonly scannedResult = new Map<number, boolean>()
  readonly ranges = new RangeReader(this)
  readonly config: EngineConfig
  readonly isRangeSupported: boolean
  readonly messageHandler: unknown
  readonly keepInvisibleText: boolean
  readonly enableWordSegmentation: boolean
  readonly #isLazyMode: boolean
  #module?: PooledModule
  #pagesCount = 0
  #openOptions?: OpenOptions

  constructor(
    options: LoadDocumentOptions,
    readonly sdk: TormelSDK,
  ) {
    this.length = options.data.length
    this.config = { ...DEFAULT_ENGINE_CONFIG, ...options.config }
    this.isRangeSupported = options.isRangeSupported ?? false
    this.messageHandler = options.messageHandler
    this.keepInvisibleText = options.keepInvisibleText ?? false
    this.enableWordSegmentation = options.enableWordSegmentation ?? false
    this.#isLazyMode = Boolean(options.url)
    if (options.url && options.enableLoadLinearizedPdf) {
      console.warn('Conflict options, `enableLoadLinearizedPdf` will be ignored in lazyload mode!')
    }
  }

  get docId(): number {
    return this.ptr
  }

  get context(): ExecuteContext {
    // The id of a destroyed document may already belong to another one.
    if (this.destroyed) throw new Error('The document is destroyed')
    return this.sdk.contextOf(this.docId)
  }

  get pagesCount(): number {
    if (this.#pagesCount <= 0) this.#pagesCount = this.context.FPDF.getPageCount(this.handle)
    return this.#pagesCount
  }

  /** The engine keeps one last error a module: read it before the next document is loaded. */
  get lastError(): string {
    return describeEngineError(this.context.FPDF.getLastError())
  }

  /** Takes the document's block. Its address is the id, so none will do that a document of another module has. */
  setDataPtr({ module, data }: { module: PooledModule; data: Uint8Array }) {
    this.#module = module
    const size = this.#isLazyMode ? LAZY_BLOCK_SIZE : Math.max(data.length, 1)
    const refused: number[] = []
    try {
      let ptr = module.malloc(size)
      while (this.sdk.docs.has(ptr)) {
        refused.push(ptr)
        ptr = module.malloc(size)
      }
      this.ptr = ptr
    } finally {
      freeAll(module, ...refused)
    }
    if (!this.#isLazyMode) module.HEAPU8.set(data, this.ptr)
  }

  setHandle(options: OpenOptions) {
    this.#openOptions = options
    this.ranges.guard(() => {
      this.handle = this.#open(options)
    })
  }

  /** Replaces the engine's handle by a new one over the same bytes. */
  reopen() {
    const { context } = this
    const handle = this.#openAgain()
    this.cleanPages()
    this.clearTormelDoc(context)
    context.FPDF.closeDocument(this.handle)
    this.handle = handle
    context.docHandle = handle
  }

  executeCommand<Name extends CommandName>(descriptor: NamedCommand<Name>): CommandResults[Name]
  executeCommand<Result>(descriptor: CustomCommand<Result>): Result
  executeCommand(descriptor: CommandDescriptor): unknown {
    const docId = this.context.docPtr
    if ('name' in descriptor && descriptor.name === 'isScannedPage') return this.#isScannedPage(descriptor.args[0])
    const result = this.sdk.executeCommand({ ...descriptor, docId })
    if ('name' in descriptor && EDITS.includes(descriptor.name)) {
      this.ranges.rememberEdit(this.sdk.commandsManager.createCommand(descriptor))
    }
    return result
  }

  /**
   * Runs a command on a second opening of the same bytes, so that nothing lasts of what it changes. Of the context's
   * `utils` only `getPagePtr` is the copy's.
   */
  executeOnCopy<Result>(command: Command<Result>): Result {
    const getCommand = () => (context: ExecuteContext) => {
      const { FPDF } = context
      const docHandle = this.#openAgain()
      const pages = new Map<number, number>()
      const getPagePtr = (index: number) => {
        const page = pages.get(index) ?? requirePage(FPDF.loadPage(docHandle, index), index)
        pages.set(index, page)
        return page
      }
      try {
        return command({ ...context, docHandle, utils: { ...context.utils, getPagePtr } })
      } finally {
        for (const page of pages.values()) FPDF.closePage(page)
        FPDF.closeDocument(docHandle)
      }
    }
    return this.executeCommand({ getCommand })
  }

  /** The page's text is numbered afresh, by the new blocks. */
  setElementBlock(pageIndex: number, infos: ElementBlockInfo[] = []) {
    this.elementBlocks.set(pageIndex, infos)
    this.cleanPage(pageIndex)
  }

  getPageElementBlocks(pageIndex: number): ElementBlockInfo[] {
    return this.elementBlocks.get(pageIndex) ?? []
  }

  setConfigItem(items: Partial<EngineConfig> = {}) {
    const { selectTextUseRoughElement = this.config.selectTextUseRoughElement } = items
    if (selectTextUseRoughElement !== this.config.selectTextUseRoughElement) this.clearTormelTextPages(this.context)
    this.config.selectTextUseRoughElement = selectTextUseRoughElement
  }

  /** The word dictionary. It belongs to the module: the first document that has a word list loads it for all. */
  loadTextSegment(getChars?: () => Uint8Array): number | undefined {
    if (getChars) this.getChars = getChars
    if (!this.enableWordSegmentation) return undefined
    const { module, FPDF } = this.context
    if (!FPDF.textSegment && this.getChars) {
      FPDF.textSegment = withBytes(module, this.getChars(), (words) => FPDF.loadWordDictionary(words))
    }
    return FPDF.textSegment
  }

  clearTextSegment({ FPDF }: ExecuteContext) {
    if (FPDF.textSegment) FPDF.freeWordDictionary(FPDF.textSegment)
    FPDF.textSegment = undefined
  }

  loadTormelDoc({ FPDF, docHandle, keepInvisibleText }: ExecuteContext): number {
    this.tormelDoc ||= FPDF.openLayoutDocument(
      docHandle,
      0,
      false,
      false,
      0,
      false,
      true,
      false,
      false,
      keepInvisibleText,
    )
    return this.tormelDoc
  }

  clearTormelDoc({ FPDF }: ExecuteContext) {
    if (this.tormelDoc) FPDF.closeLayoutDocument(this.tormelDoc)
    this.tormelDoc = undefined
  }

  clearTormelTextPages(context: ExecuteContext) {
    for (const page of this.pages.values()) {
      page.text.closePdfiumTextPage(context)
      page.closeTormelPage(context)
    }
  }

  /** The page's record; the engine is not asked yet. */
  loadPage(pageIndex: number): EnginePage {
    const page = this.pages.get(pageIndex) ?? new EnginePage(pageIndex, this)
    this.pages.set(pageIndex, page)
    return page
  }

  /** Closes the page's engine objects. False when it had no record. */
  cleanPage(pageIndex: number): boolean {
    this.pages.get(pageIndex)?.destroy(this.context)
    return this.pages.delete(pageIndex)
  }

  cleanPages() {
    for (const pageIndex of [...this.pages.keys()]) this.cleanPage(pageIndex)
  }

  /** Closes the document. After a load that has failed halfway it undoes what that did. */
  destroy() {
    const module = this.#module
    if (this.destroyed || !module) return
    this.cleanPages()
    if (this.tormelDoc) this.clearTormelDoc(this.context)
    this.destroyed = true
    if (this.handle) module.FPDF.closeDocument(this.handle)
    if (this.ptr) module.free(this.ptr)
    module.$docCount--
    this.sdk.handleDocDestroy(this.docId)
  }

  #openAgain(): number {
    const handle = this.#openOptions && this.#open(this.#openOptions)
    if (!handle) throw new Error(this.lastError)
    return handle
  }

  #open({ module, size, enableLoadLinearizedPdf, password, url, docId }: OpenOptions): number {
    const { FPDF } = module
    if (this.#isLazyMode) {
      const name = `lazyPDF${docId}.pdf`
      module.createLazyFile('/', name, url, true, false)
      return withText(module, `/${name}\0`, (path) => FPDF.openFile(path, password))
    }
    if (enableLoadLinearizedPdf) return FPDF.openLinearized(this.ptr, size, password)
    return FPDF.openFromMemory(this.ptr, size, password)
  }

  #isScannedPage(page = 0): boolean {
    const isScanned =
      this.scannedResult.get(page) ??
      this.sdk.executeCommand({ name: 'isScannedPage', args: [page], docId: this.docId })
    this.scannedResult.set(page, isScanned)
    return isScanned
  }
}
