import type { EngineMemory } from '@platform/pdf-engine/EngineModule'
import { readInt32s, withBlock } from '../memory'
import type { IndexPair } from '../results'

/** Runs an operation that writes two character indexes into the cell that it gets. */
export function readPair(module: EngineMemory, call: (pairCell: number) => void): IndexPair {
  return withBlock(module, 8, (cell) => {
    call(cell)
    const [first, second] = readInt32s(module, cell, 2)
    return [first, second]
  })
}

/** Completes a pair: where the engine has found only one of two characters, that stands for both. */
export function completePair([first, second]: IndexPair): IndexPair {
  return [first === -1 ? second : first, second === -1 ? first : second]
}
