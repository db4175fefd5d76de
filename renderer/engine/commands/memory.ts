import type { EngineMemory } from '@platform/pdf-engine/EngineModule'

// Any call into the module may replace its views, so these functions read them only afterwards.

const UTF8 = new TextDecoder()
const UTF16 = new TextDecoder('utf-16le')

export function freeAll(module: EngineMemory, ...addresses: number[]) {
  for (const address of addresses) module.free(address)
}

/** Lends `use` a block of the module's memory. */
export function withBlock<Result>(module: EngineMemory, size: number, use: (ptr: number) => Result): Result {
  const ptr = module.malloc(size)
  try {
    return use(ptr)
  } finally {
    module.free(ptr)
  }
}

export function withBytes<Result>(
  module: EngineMemory,
  bytes: Uint8Array,
  use: (ptr: number, size: number) => Result,
): Result {
  return withBlock(module, bytes.length, (ptr) => {
    module.HEAPU8.set(bytes, ptr)
    return use(ptr, bytes.length)
  })
}

/** Lends a text as UTF-8, without a terminator unless the text ends in one. */
export function withText<Result>(
  module: EngineMemory,
  text: string,
  use: (ptr: number, size: number) => Result,
): Result {
  return withBytes(module, new TextEncoder().encode(text), use)
}

/** Runs an operation that answers an address and writes a length, or a count, into the cell that it gets. */
export function callWithLength(module: EngineMemory, call: (lengthCell: number) => number) {
  return withBlock(module, 4, (cell) => {
    module.HEAPU32[cell / 4] = 0
    const ptr = call(cell)
    return { ptr, length: ptr ? module.HEAPU32[cell / 4] : 0 }
  })
}

/** Reads an answer that the engine has allocated: it is freed once `read` is done with it. */
export function takeAnswer<Result>(
  module: EngineMemory,
  call: (lengthCell: number) => number,
  read: (ptr: number, length: number) => Result,
): Result {
  const { ptr, length } = callWithLength(module, call)
  try {
    return read(ptr, length)
  } finally {
    module.free(ptr)
  }
}

export function takeText(module: EngineMemory, call: (lengthCell: number) => number): string {
  return takeAnswer(module, call, (ptr, length) => readUtf8(module, ptr, length))
}

export function readUtf8(module: EngineMemory, ptr: number, byteLength: number): string {
  return UTF8.decode(module.HEAPU8.subarray(ptr, ptr + byteLength))
}

export function readUtf16(module: EngineMemory, ptr: number, byteLength: number): string {
  return UTF16.decode(module.HEAPU8.subarray(ptr, ptr + byteLength))
}

export function readCString(module: EngineMemory, ptr: number): string {
  return readUtf8(module, ptr, module.HEAPU8.indexOf(0, ptr) - ptr)
}

/** Reads, frees and parses a zero-ended JSON text of the engine. Its address 0 means null. */
export function readJsonCString<Value>(ptr: number, module: EngineMemory): Value | null {
  if (!ptr) return null
  const text = readCString(module, ptr)
  module.free(ptr)
  return JSON.parse(text)
}

/** Asks twice: without a buffer for the byte count, which includes a terminator of two, then for the UTF-16 text. */
export function readSizedUtf16(module: EngineMemory, call: (buffer: number, size: number) => number): string {
  const size = call(0, 0)
  if (size <= 2) return ''
  return withBlock(module, size, (buffer) => {
    call(buffer, size)
    return readUtf16(module, buffer, size - 2)
  })
}

export function readInt32s(module: EngineMemory, ptr: number, count: number): number[] {
  return Array.from(module.HEAP32.subarray(ptr / 4, ptr / 4 + count))
}
