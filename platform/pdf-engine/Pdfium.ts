import { init, type Methods, type WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { EngineMemory, EngineModuleOptions } from './EngineModule'
import { Heap } from './Heap'

/** Functions that are called for every character or path point, and take nothing but numbers. */
type HotFunction = Extract<
  keyof Methods,
  `FPDF${'Text' | 'TextObj' | 'Path' | 'PathSegment' | 'Page' | 'PageObj' | 'FormObj' | 'ClipPath'}_${string}`
>

declare module '@embedpdf/pdfium' {
  interface PdfiumModule {
    thisProgram: string
    wasmExports: Pick<Methods, HotFunction>
    // The memory is not shared between threads.
    HEAP8: EngineMemory['HEAP8']
    HEAPU8: EngineMemory['HEAPU8']
    HEAP16: EngineMemory['HEAP16']
    HEAPU16: EngineMemory['HEAPU16']
    HEAP32: EngineMemory['HEAP32']
    HEAPU32: EngineMemory['HEAPU32']
    HEAPF32: EngineMemory['HEAPF32']
    HEAPF64: EngineMemory['HEAPF64']
  }
}

/** One running copy of PDFium. */
export interface Pdfium {
  api: WrappedPdfiumModule
  /** Functions of `api` without the package's argument conversion, which costs fifteen times the call. */
  raw: Pick<Methods, HotFunction>
  heap: Heap
  /** How often the memory could not grow. PDFium reports most of these failures to nobody. */
  countShortages(): number
}

/** What the module's runtime prints when the memory cannot grow. */
const SHORTAGE = /^(Cannot enlarge memory|Failed to grow the heap)/

export async function startPdfium({ wasmBinary, locateFile, maxWasmMemory }: EngineModuleOptions): Promise<Pdfium> {
  // Without the file or its address, the package would look for it in places that are not ours.
  if (!wasmBinary && !locateFile) throw new Error('The PDF engine has neither its module file nor an address for it')
  let shortages = 0
  const printErr = (message: string) => {
    if (SHORTAGE.test(message)) shortages++
    else console.error(message)
  }
  const api = await init({
    printErr,
    // In Node the module would take the path of the running script, and abort at a Chinese character in it.
    thisProgram: 'pdfium',
    ...(wasmBinary ? { wasmBinary: new Uint8Array(wasmBinary).buffer } : { locateFile }),
  })
  api.PDFiumExt_Init()
  return {
    api,
    raw: api.pdfium.wasmExports,
    heap: new Heap(api.pdfium, maxWasmMemory),
    countShortages: () => shortages,
  }
}
