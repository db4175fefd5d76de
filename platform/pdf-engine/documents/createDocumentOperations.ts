import type { LayeredCopies } from '../drawing/LayeredCopies'
import { type DocumentOperations, ERROR_CODES } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import { ChunkLoader } from './ChunkLoader'
import type { ByteSource, FileAccess } from './FileAccess'
import type { LazyFileSystem } from './LazyFileSystem'
import { SAVE_AS_IT_IS, saveCopy } from './saveCopy'

const LINEARIZED = 1

export function createDocumentOperations(
  pdfium: Pdfium,
  files: FileAccess,
  fileSystem: LazyFileSystem,
  layeredCopies: LayeredCopies,
  requestRange: (ptr: number, offset: number, length: number) => void,
): DocumentOperations {
  const { api, heap } = pdfium
  const accessOf = new Map<number, number>()
  // An FX_FILEAVAIL record that calls all data available: reads wait for their bytes.
  const alwaysAvailable = heap.giveInts([1, api.pdfium.addFunction(() => 1, 'iiii')])
  // An error code of our own, since PDFium keeps that of the last failure through later successes.
  let lastError: number = ERROR_CODES.SUCCESS

  function memorySource(ptr: number, size: number): ByteSource {
    const chunks = new ChunkLoader(size, (offset, length) => requestRange(ptr, offset, length))
    return {
      size,
      read(offset, length) {
        chunks.ensure(offset, length)
        return heap.HEAPU8.subarray(ptr + offset, ptr + offset + length)
      },
    }
  }

  function open(getSource: () => ByteSource, password: string): number {
    let access = 0
    try {
      access = files.open(getSource())
      const doc = files.checked(() => api.FPDF_LoadCustomDocument(access, password), api.FPDF_CloseDocument)
      lastError = doc ? ERROR_CODES.SUCCESS : api.FPDF_GetLastError() || ERROR_CODES.UNKNOWN
      if (doc) {
        accessOf.set(doc, access)
        return doc
      }
    } catch (error) {
      if (error instanceof WebAssembly.RuntimeError) throw error
      lastError = ERROR_CODES.FILE
    }
    if (access) files.close(access)
    return 0
  }

  const openFromMemory = (ptr: number, size: number, password: string) => open(() => memorySource(ptr, size), password)

  return {
    openFromMemory,
    openLinearized: openFromMemory,
    openFile: (pathPtr, password) => open(() => fileSystem.open(heap.text(pathPtr)), password),
    closeDocument(doc) {
      const access = accessOf.get(doc)
      if (!access) return
      layeredCopies.close(doc)
      api.FPDF_CloseDocument(doc)
      files.close(access)
      accessOf.delete(doc)
    },
    getLastError: () => lastError,
    getPageCount: api.FPDF_GetPageCount,
    isLinearized(ptr, size) {
      const access = files.open(memorySource(ptr, size))
      const availability = api.FPDFAvail_Create(alwaysAvailable, access)
      const answer = api.FPDFAvail_IsLinearized(availability)
      api.FPDFAvail_Destroy(availability)
      files.close(access)
      return Number(answer === LINEARIZED)
    },
    saveDocument(doc, lengthCell) {
      const { ptr, size } = files.checked(
        () => saveCopy(pdfium, doc, SAVE_AS_IT_IS),
        (copy) => heap.free(copy.ptr),
      )
      heap.setInts(lengthCell, [size])
      return ptr
    },
  }
}
