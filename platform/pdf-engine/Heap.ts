import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { EngineMemory } from './EngineModule'

/** What a 32-bit `malloc` can be asked for without the size wrapping around. */
const ADDRESS_SPACE = 2 ** 31
const CELL_BYTES = 64

/** The module's memory, with the ways in which texts and numbers enter and leave it. */
export class Heap implements EngineMemory {
  /** 64 bytes for PDFium's out-values. Read them before the next call. */
  readonly cell: number
  readonly #runtime: WrappedPdfiumModule['pdfium']
  readonly #limit: number

  constructor(runtime: WrappedPdfiumModule['pdfium'], limit = ADDRESS_SPACE) {
    this.#runtime = runtime
    this.#limit = Math.min(limit, ADDRESS_SPACE)
    this.cell = this.malloc(CELL_BYTES)
  }

  get HEAP8() {
    return this.#runtime.HEAP8
  }
  get HEAPU8() {
    return this.#runtime.HEAPU8
  }
  get HEAP16() {
    return this.#runtime.HEAP16
  }
  get HEAPU16() {
    return this.#runtime.HEAPU16
  }
  get HEAP32() {
    return this.#runtime.HEAP32
  }
  get HEAPU32() {
    return this.#runtime.HEAPU32
  }
  get HEAPF32() {
    return this.#runtime.HEAPF32
  }
  get HEAPF64() {
    return this.#runtime.HEAPF64
  }

  readonly malloc = (size: number) => {
    const ptr = size >= 0 && size < this.#limit ? this.#runtime.wasmExports.malloc(Math.max(size, 1)) : 0
    if (ptr && ptr + size <= this.#limit) return ptr
    this.free(ptr)
    throw new Error(`The PDF engine has no memory left for ${size} bytes`)
  }

  readonly free = (ptr: number) => this.#runtime.wasmExports.free(ptr)

  withBlock<T>(size: number, use: (ptr: number) => T): T {
    const ptr = this.malloc(size)
    try {
      return use(ptr)
    } finally {
      this.free(ptr)
    }
  }

  withFloats<T>(values: readonly number[], use: (ptr: number) => T): T {
    return this.withBlock(values.length * 4, (ptr) => {
      this.HEAPF32.set(values, ptr / 4)
      return use(ptr)
    })
  }

  /** Lends the text as zero-ended UTF-16. */
  withWideText<T>(text: string, use: (ptr: number) => T): T {
    const size = (text.length + 1) * 2
    return this.withBlock(size, (ptr) => {
      this.#runtime.stringToUTF16(text, ptr, size)
      return use(ptr)
    })
  }

  int(ptr: number): number {
    return this.HEAP32[ptr / 4]
  }

  ints(ptr: number, count: number): number[] {
    return [...this.HEAP32.subarray(ptr / 4, ptr / 4 + count)]
  }

  floats(ptr: number, count: number): number[] {
    return [...this.HEAPF32.subarray(ptr / 4, ptr / 4 + count)]
  }

  setInts(ptr: number, values: readonly number[]) {
    this.HEAP32.set(values, ptr / 4)
  }

  /** Reads UTF-8; without a size, up to the first zero. */
  text(ptr: number, size = this.HEAPU8.indexOf(0, ptr) - ptr): string {
    return new TextDecoder().decode(this.HEAPU8.subarray(ptr, ptr + size))
  }

  /** Runs one of PDFium's text getters, which tell their size (with the terminator) when given no buffer. */
  ask(getter: (buffer: number, size: number) => number, encoding: 'utf-16le' | 'utf-8' | 'gbk' = 'utf-16le'): string {
    const terminator = encoding === 'utf-16le' ? 2 : 1
    const size = getter(0, 0)
    if (size <= terminator) return ''
    return this.withBlock(size, (ptr) => {
      getter(ptr, size)
      return new TextDecoder(encoding).decode(this.HEAPU8.subarray(ptr, ptr + size - terminator))
    })
  }

  /** Copies bytes into a new block, which the receiver frees. A zero follows them. */
  give(bytes: Uint8Array, lengthCell?: number): number {
    const ptr = this.malloc(bytes.length + 1)
    this.HEAPU8.set(bytes, ptr)
    this.HEAPU8[ptr + bytes.length] = 0
    if (lengthCell) this.setInts(lengthCell, [bytes.length])
    return ptr
  }

  giveText(text: string, lengthCell?: number): number {
    return this.give(new TextEncoder().encode(text), lengthCell)
  }

  giveJson(value: unknown, lengthCell?: number): number {
    return this.giveText(JSON.stringify(value), lengthCell)
  }

  giveInts(values: readonly number[]): number {
    return this.give(new Uint8Array(Int32Array.from(values).buffer))
  }
}
