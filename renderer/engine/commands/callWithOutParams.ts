import type { EngineMemory } from '@platform/pdf-engine/EngineModule'
import { withBlock } from './memory'

const VIEWS = {
  int8: 'HEAP8',
  uint8: 'HEAPU8',
  int16: 'HEAP16',
  uint16: 'HEAPU16',
  int32: 'HEAP32',
  uint32: 'HEAPU32',
  float32: 'HEAPF32',
  float64: 'HEAPF64',
} as const

/**
 * Gives a runner for one engine call that answers through cells. The call gets the addresses of `count`
 * adjacent cells; the result is their values, or `fallback` when the call answers false.
 */
export function callWithOutParams<Fallback>(
  type: keyof typeof VIEWS,
  count: number,
  fallback: Fallback,
  module: EngineMemory,
) {
  const view = VIEWS[type]
  const cellSize = module[view].BYTES_PER_ELEMENT
  return (call: (...cells: number[]) => boolean): number[] | Fallback =>
    withBlock(module, count * cellSize, (block) => {
      const cells = Array.from({ length: count }, (_, index) => block + index * cellSize)
      return call(...cells) ? cells.map((cell) => module[view][cell / cellSize]) : fallback
    })
}
