/*
 * Answers the global channel of the worker: it starts the engine, opens the document's channel and
 * keeps the configuration for later loads. `InitEngine` gives the shared `file` its address and
 * fetches the module, and `OpenDocumentChannel` then hands that file to a `DocumentChannel`. The
 * file, the font settings and `wasmConfig` are shared by the whole worker.
 */
import { DocManager } from '@engine/DocManager'
import { DEFAULT_ENGINE_CONFIG, type EngineConfig } from '@engine/EngineConfig'
import { fontSettings } from '@engine/fonts/fontSettings'
import { createModuleOptions } from './createModuleOptions'
import { DocumentChannel, type WorkerPort } from './DocumentChannel'
import type { InitEngineData, OpenDocumentChannelData } from './EngineWorkerMessage'
import { errorMessage, type MessageHandler } from './MessageHandler'
import { RemoteFile } from './ranges/RemoteFile'
import { WorkerMessageHandler } from './WorkerMessageHandler'

/** One worker serves one document. */
const file = new RemoteFile()

/** The background thread that holds the engine and one viewer's document. */
export const EngineWorker = {
  /** Each document takes a copy of this when it is loaded. */
  wasmConfig: { ...DEFAULT_ENGINE_CONFIG } satisfies EngineConfig,

  initializeFromPort(port: WorkerPort) {
    EngineWorker.setup(new WorkerMessageHandler('worker', 'main', port), port)
  },

  setup(globalEnd: MessageHandler, port: WorkerPort) {
    globalEnd.on('InitEngine', async (data) => {
      try {
        await startEngine(data)
        globalEnd.send('EngineReady')
      } catch (error) {
        console.error(error)
        globalEnd.send('EngineFailed', { message: errorMessage(error) })
        port.close()
      }
    })
    globalEnd.on('OpenDocumentChannel', (data) => {
      // An absent address becomes an empty string, so no value from an earlier message remains.
      fontSettings.systemFontListURL = data.systemFontListURL ?? ''
      fontSettings.fontHostServer = data.fontHostServer ?? ''
      EngineWorker.createDocumentHandler(data, port)
    })
    globalEnd.on('SetEngineConfig', (items) => {
      // Changes the object in place. A channel that is open but has not loaded its document holds
      // this same object and still gets the new values.
      Object.assign(EngineWorker.wasmConfig, items)
    })
  },

  createDocumentHandler(data: OpenDocumentChannelData, port: WorkerPort): DocumentChannel {
    return new DocumentChannel(data, port, file, EngineWorker.wasmConfig)
  },
}

/**
 * The file's address and chunk size are set before the module options are built from it. The font
 * folder replaces the last path segment and any query: "/viewer/engine.wasm?v=2" gives
 * "/viewer/fonts".
 */
async function startEngine(data: InitEngineData) {
  file.address = data.defaultUrl
  file.chunkSize = data.rangeChunkSize
  // The viewer ships its fonts in a folder beside the engine module.
  fontSettings.defaultFontServer = data.wasmPath.replace(/[^/?]*(\?.*)?$/, 'fonts')
  await DocManager.preloadWasmModule(createModuleOptions(data, file))
}
