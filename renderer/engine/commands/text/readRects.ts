import type { PageRect } from '@engine/ElementBlockInfo'
import type { EngineMemory } from '@platform/pdf-engine/EngineModule'
import { withBlock } from '../memory'

const RECT_BYTES = 4 * Float64Array.BYTES_PER_ELEMENT

/** Gives `call` room for `count` rectangles and reads as many as it says it has written. */
export function readRects(module: EngineMemory, count: number, call: (out: number) => number): PageRect[] {
  if (!(count > 0)) return []
  return withBlock(module, count * RECT_BYTES, (out) => {
    const written = call(out)
    const floats = new Float64Array(module.HEAPU8.buffer, out, written * 4)
    return Array.from({ length: written }, (_, index): PageRect => {
      const first = index * 4
      return [floats[first], floats[first + 1], floats[first + 2], floats[first + 3]]
    })
  })
}
