/*
 * Opens documents in engine modules, runs commands against them and keeps the registries that tie
 * a document id to its module, document and command context. loadDocument gets a module from the
 * distributor and fills the registries as the opening proceeds, after which executeCommand can
 * find the document by its id. handleDocDestroy removes the entries again. Commands run one at a
 * time across all documents of an instance, since they share one stack.
 */
import type { EngineModule } from '@platform/pdf-engine/EngineModule'
import type { CommandName, CommandResults } from './commands/buildCommands'
import {
  type CommandDescriptor,
  CommandsManager,
  type CustomCommand,
  type NamedCommand,
} from './commands/CommandsManager'
import { createEngineContextUtils } from './EngineContextUtils'
import { EngineDocument } from './EngineDocument'
import { EngineModuleFactory } from './EngineModuleFactory'
import type { ExecuteContext } from './ExecuteContext'
import { createFontUtils } from './fonts/createFontUtils'
import { fontSettings } from './fonts/fontSettings'
import type { LoadDocumentOptions } from './LoadDocumentOptions'
import { ModuleDistributor } from './ModuleDistributor'

/** The open documents of one thread, by id, and the modules that hold them. */
export class TormelSDK {
  readonly factory = new EngineModuleFactory()
  readonly distributor = new ModuleDistributor(this.factory)
  readonly commandsManager = new CommandsManager()
  readonly executeContexts = new Map<number, ExecuteContext>()
  readonly modules = new Map<number, EngineModule>()
  readonly docs = new Map<number, EngineDocument>()
  /** The command that is running, if any. */
  readonly commandStacks: CommandDescriptor[] = []

  get hasLoadedModules(): boolean {
    return this.distributor.modules.size > 0
  }

  /** A file that the engine cannot open still gives a document: its `handle` is 0 and `lastError` tells why. */
  async loadDocument(options: LoadDocumentOptions): Promise<EngineDocument> {
    const { data, enableLoadLinearizedPdf, password = '', url = '', _docId: docId = 0 } = options
    const document = new EngineDocument(options, this)
    const module = await this.distributor.distribute(options.moduleOptions)
    try {
      document.setDataPtr({ module, data })
      // The engine asks for the document's bytes by its id already while it opens it.
      this.modules.set(document.docId, module)
      this.docs.set(document.docId, document)
      this.setupModule(module)
      document.setHandle({ module, size: data.length, enableLoadLinearizedPdf, password, url, docId })
      // The context copies the handle out of the document, so it is built only after setHandle;
      // built earlier, it would keep the old value.
      this.executeContexts.set(document.docId, this.#createContext(document, module))
      return document
    } catch (error) {
      // Opening can fail after the id was registered, so the document is destroyed before the
      // caller sees the error.
      document.destroy()
      throw error
    }
  }

  /** Installs the hooks through which the engine asks for document bytes and fonts, once a module. */
  setupModule(module: EngineModule) {
    // setRangeData doubles as the mark that a module has its hooks, so a later document in the
    // same module skips the setup.
    if (module.setRangeData) return
    const { disableExternalFont } = module
    const fonts = module.fontUtils ?? createFontUtils({ disableExternalFont, ...fontSettings })
    // The document is looked up by id at each call, so one hook also serves documents that are
    // opened later; an unknown id gives undefined.
    module.setRangeData = (id, offset, length) => this.docs.get(id)?.ranges.read(module, offset, length)
    module.getExternalFontList = (asking) => (lengthCell) => fonts.getFontList(asking, lengthCell)
    module.getExternalFontData =
      (asking, fileSystem) =>
      (...request) =>
        fonts.getFontData(asking, fileSystem, ...request)
  }

  executeCommand<Name extends CommandName>(descriptor: NamedCommand<Name> & { docId: number }): CommandResults[Name]
  executeCommand<Result>(descriptor: CustomCommand<Result> & { docId: number }): Result
  executeCommand(descriptor: CommandDescriptor & { docId: number }): unknown
  executeCommand(descriptor: CommandDescriptor & { docId: number }): unknown {
    // Checked before the push, so a refused call leaves the running command's entry in place.
    if (this.commandStacks.length > 0) throw new Error('Nested command call is forbidden!')
    const command = this.commandsManager.createCommand(descriptor)
    const context = this.contextOf(descriptor.docId)
    this.commandStacks.push(descriptor)
    try {
      // The entry is popped as soon as guard returns, so work that a command leaves pending no
      // longer counts as running.
      return this.documentOf(descriptor.docId).ranges.guard(() => command(context))
    } finally {
      this.commandStacks.pop()
    }
  }

  documentOf(docId: number): EngineDocument {
    return registered(this.docs, docId)
  }

  contextOf(docId: number): ExecuteContext {
    return registered(this.executeContexts, docId)
  }

  /**
   * The size of the module's whole heap, not one document's share; 0 without a module.
   */
  getMemorySize(module?: EngineModule): number {
    return module?.HEAPU8.byteLength ?? 0
  }

  handleDocDestroy(docId: number) {
    this.executeContexts.delete(docId)
    this.docs.delete(docId)
    this.modules.delete(docId)
  }

  /**
   * The handle and the other document values are a snapshot. The commandExecutor goes back through
   * executeCommand, so using it while a command runs throws the nested call error.
   */
  #createContext({ docId, length, handle, keepInvisibleText }: EngineDocument, module: EngineModule): ExecuteContext {
    return {
      module,
      FPDF: module.FPDF,
      docPtr: docId,
      docLength: length,
      docHandle: handle,
      utils: createEngineContextUtils(this, docId),
      keepInvisibleText,
      commandExecutor: { execute: ({ getCommand }) => this.executeCommand({ getCommand, docId }) },
    }
  }
}

function registered<Value>(registry: Map<number, Value>, docId: number): Value {
  const value = registry.get(docId)
  if (!value) throw new Error(`No open document has the id ${docId}`)
  return value
}
