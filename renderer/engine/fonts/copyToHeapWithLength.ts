import type { EngineMemory } from '@platform/pdf-engine/EngineModule'

/** Gives the address of a copy that passes to the engine, and writes its size into the engine's cell. */
export function copyToHeapWithLength(module: EngineMemory, bytes: Uint8Array, lengthCell: number): number {
  const ptr = module.malloc(bytes.length)
  module.HEAPU8.set(bytes, ptr)
  new DataView(module.HEAPU8.buffer).setUint32(lengthCell, bytes.length, true)
  return ptr
}
