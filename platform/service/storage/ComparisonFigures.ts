import { pick } from 'lodash-es'
import type { StoredComparison } from './StoredComparison'

const FIELDS = [
  'id',
  'uid',
  'type',
  'parent',
  'status',
  'upload_at',
  'time_table',
  'total_diff',
  'file1_page_count',
  'file2_page_count',
  'exports',
  'places',
] as const

/** What the statistics need of a comparison, and all that its removal leaves: no names, no texts. */
export type ComparisonFigures = Pick<StoredComparison, (typeof FIELDS)[number]> & { isOfTask: boolean }

export const figuresOf = (comparison: StoredComparison): ComparisonFigures => ({
  ...pick(comparison, FIELDS),
  isOfTask: Boolean(comparison.task),
})
