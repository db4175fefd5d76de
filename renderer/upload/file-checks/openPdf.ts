import type { EngineDocument } from '@engine/index'
import type { EngineModuleOptions } from '@platform/pdf-engine/EngineModule'
import { getFileIconSuffix } from '@/session/api/fileKinds'

const moduleOptions: EngineModuleOptions = {
  // The viewer's copy, so that the result page finds it in the cache.
  locateFile: () => new URL('static/pdf-document-viewer/assets/tormel.wasm', document.baseURI).href,
  isDesktopEnv: false,
  disableExternalFont: false,
  maxWasmMemory: 3000 * 1024 ** 2,
}

/** Settles when the document that was asked for last has been released. */
let lastTurn: Promise<unknown> | undefined

/** Opens a PDF on the page's thread. The engine is loaded at the first call. */
export async function loadDoc(bytes: ArrayBuffer, password = ''): Promise<EngineDocument | undefined> {
  const { DocManager } = await import('@engine/index')
  await DocManager.preloadWasmModule(moduleOptions)
  return DocManager.loadDocument({
    data: new Uint8Array(bytes),
    password,
    enableLoadLinearizedPdf: true,
    enableWordSegmentation: true,
    isRangeSupported: false,
    moduleOptions,
  })
}

export function readBlobAsArrayBuffer(file: Blob): Promise<ArrayBuffer> {
  return file.arrayBuffer()
}

/** Gives nothing for a file that is not named as a PDF. */
export async function preLoadPDFFile(file: File): Promise<EngineDocument | undefined> {
  return getFileIconSuffix(file.name) === 'pdf' ? loadDoc(await readBlobAsArrayBuffer(file)) : undefined
}

/** Opens the PDF, asks it, and releases it. Callers take turns: the engine's memory never shrinks again. */
export function withPdfDocument<Answer>(file: File, ask: (pdf: EngineDocument) => Answer): Promise<Answer | undefined> {
  const turn = Promise.allSettled([lastTurn]).then(async () => {
    const pdf = await preLoadPDFFile(file)
    try {
      return pdf && ask(pdf)
    } finally {
      pdf?.destroy()
    }
  })
  lastTurn = turn
  return turn
}
