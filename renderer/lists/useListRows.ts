import { isEqual } from 'lodash-es'
import { shallowRef } from 'vue'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

/**
 * The rows of one page. A row is never changed in place: a changed one is a new object and an unchanged one stays
 * the object it was, so the table draws again only what has changed.
 */
export function useListRows() {
  const rows = shallowRef<readonly CompareRecord[]>([])
  const total = shallowRef(0)

  function setPage(items: readonly CompareRecord[], count: number) {
    const shown = new Map(rows.value.map((row) => [row.id, row]))
    rows.value = items.map((row) => {
      const before = shown.get(row.id)
      return before && isEqual(before, row) ? before : row
    })
    total.value = Number(count)
  }

  /** Does nothing when the page has no such row. */
  function changeRow(id: number, change: (row: CompareRecord) => CompareRecord) {
    rows.value = rows.value.map((row) => (Number(row.id) === Number(id) ? change(row) : row))
  }

  const patchRow = (id: number, change: Partial<CompareRecord>) => changeRow(id, (row) => ({ ...row, ...change }))

  return { rows, total, setPage, changeRow, patchRow }
}
