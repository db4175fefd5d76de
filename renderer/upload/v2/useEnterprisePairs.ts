import { computed, ref, shallowReactive } from 'vue'
import { randomUuid } from '@/base/values/randomUuid'
import type { FilePair, UploadFileEntry } from '../UploadFileEntry'

export const MAX_ENTERPRISE_COMPARE_TASKS = 5

/** A side holds the id of an entry, or the empty text. */
export interface EnterprisePair {
  id: string
  leftId: string
  rightId: string
}

/** Any number of documents, arranged in rows of two. */
export function useEnterprisePairs() {
  const entries = shallowReactive<UploadFileEntry[]>([])
  const rows = ref<EnterprisePair[]>([])
  /** Taken out of a row by the user: still on offer, but never paired automatically again. */
  const removedIds = new Set<string>()

  const validPairs = computed<FilePair[]>(() =>
    rows.value.flatMap(({ leftId, rightId }) => {
      const [left, right] = [leftId, rightId].map((wanted) => entries.find(({ id }) => id === wanted))
      return left && right ? [{ left, right }] : []
    }),
  )

  /** Fills empty sides, then new rows, with what is in no row yet. False when entries found no place. */
  function add(added: readonly UploadFileEntry[]): boolean {
    entries.push(...added)
    const kept = rows.value.filter(({ leftId, rightId }) => leftId || rightId)
    const taken = new Set([...removedIds, ...kept.flatMap(({ leftId, rightId }) => [leftId, rightId])])
    const unpaired = entries.map(({ id }) => id).filter((id) => !taken.has(id))
    const next = () => unpaired.shift() ?? ''

    for (const row of kept) {
      row.leftId ||= next()
      row.rightId ||= next()
    }
    while (unpaired.length > 0 && kept.length < MAX_ENTERPRISE_COMPARE_TASKS) {
      kept.push({ id: randomUuid(), leftId: next(), rightId: next() })
    }
    rows.value = kept
    return unpaired.length === 0
  }

  function clearSide(row: EnterprisePair, side: 'leftId' | 'rightId') {
    removedIds.add(row[side])
    row[side] = ''
  }

  function swap(row: EnterprisePair) {
    Object.assign(row, { leftId: row.rightId, rightId: row.leftId })
  }

  function clear() {
    entries.length = 0
    rows.value = []
    removedIds.clear()
  }

  return { entries, rows, validPairs, add, clearSide, swap, clear }
}
