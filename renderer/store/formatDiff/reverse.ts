import type { CompareInfo } from '@/session/protocol/CompareInfo'
import { type DiffListElement, isDiffRecord } from '@/session/protocol/DiffRecord'
import type { DiffCounts } from './getDiffTypes'

/** The side's rectangles, texts and flags ("left_box"), and its HTML nodes ("left"). */
const SIDE_FIELD = /^(left|right)(?=_|$)/

/** Swaps the two sides in place: what was inserted is now deleted. */
export function reverseDiffData(records: readonly DiffListElement[]): void {
  for (const record of records) {
    swapSideFields(record)
    if (!isDiffRecord(record)) continue
    record.type = reverseDiffType(record.type)
    if (record.sub_diff_type) record.sub_diff_type = reverseDiffType(record.sub_diff_type)
  }
}

export function reverseDiffCounts(counts: DiffCounts): DiffCounts {
  return Object.fromEntries(Object.entries(counts).map(([type, count]) => [reverseDiffType(type), count]))
}

/** Render modes and byte ranges stay: the server swaps those when it is asked for the reversed comparison. */
export function reverseCompareFiles(info: CompareInfo): void {
  const received = { ...info }
  info.file1_id = received.file2_id
  info.file2_id = received.file1_id
  info.file1_name = received.file2_name
  info.file2_name = received.file1_name
  info.file1_page_info = received.file2_page_info
  info.file2_page_info = received.file1_page_info
}

function reverseDiffType(type: string): string {
  return type.includes('insert') ? type.replace('insert', 'delete') : type.replace('delete', 'insert')
}

export function swapSideFields(record: object): void {
  const swapped: Record<string, unknown> = {}
  const names = Object.keys(record).filter((name) => SIDE_FIELD.test(name))
  for (const name of names) {
    swapped[name.replace(SIDE_FIELD, (side) => (side === 'left' ? 'right' : 'left'))] = Reflect.get(record, name)
  }
  for (const name of names) {
    if (!(name in swapped)) Reflect.deleteProperty(record, name)
  }
  Object.assign(record, swapped)
}
