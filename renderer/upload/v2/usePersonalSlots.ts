import { computed, shallowReactive } from 'vue'
import type { FilePair, UploadFileEntry } from '../UploadFileEntry'

/** The two documents of one comparison: left, then right. */
export function usePersonalSlots() {
  const slots = shallowReactive<(UploadFileEntry | undefined)[]>([undefined, undefined])

  const validPairs = computed<FilePair[]>(() => {
    const [left, right] = slots
    return left && right ? [{ left, right }] : []
  })

  /** Fills the given slot, or the empty ones in order. False when there were too many entries. */
  function add(entries: readonly UploadFileEntry[], slotIndex?: number): boolean {
    if (slotIndex !== undefined) {
      if (entries.length === 1) slots[slotIndex] ??= entries[0]
      return entries.length <= 1
    }
    const waiting = [...entries]
    for (const index of slots.keys()) slots[index] ??= waiting.shift()
    return waiting.length === 0
  }

  function remove(id: string): UploadFileEntry | undefined {
    const index = slots.findIndex((entry) => entry?.id === id)
    return index < 0 ? undefined : slots.splice(index, 1, undefined)[0]
  }

  return {
    entries: slots,
    validPairs,
    add,
    remove,
    swap: () => void slots.reverse(),
    clear: () => void slots.fill(undefined),
  }
}
