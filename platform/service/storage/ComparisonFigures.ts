import type { StoredComparison } from './StoredComparison'

/** What the statistics need of a comparison, and all that its removal leaves: no names, no texts. */
export type ComparisonFigures = ReturnType<typeof figuresOf>

export function figuresOf(comparison: StoredComparison) {
  // fields are named one by one: `pick` takes far longer, and the statistics go through everybody's comparisons
  const { id, uid, type, parent, status, upload_at, time_table, total_diff, exports, places } = comparison
  const { file1_page_count, file2_page_count, task } = comparison
  return {
    id,
    uid,
    type,
    parent,
    status,
    upload_at,
    time_table,
    total_diff,
    exports,
    places,
    file1_page_count,
    file2_page_count,
    isOfTask: Boolean(task),
  }
}
