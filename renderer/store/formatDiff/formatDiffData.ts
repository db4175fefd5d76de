import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import {
  type DiffTypeDetail,
  getDiffFilterType,
  getDiffTypeDetail,
  normalizeDocumentCatalogLevelDiffType,
} from '../differenceTypes'
import type { DiffBox, DiffItem, HtmlDiffItem } from './DiffItem'
import { formatHtmlSideDiffData, formatPdfSideDiffData, normalizeRenderMode, updateSubFileId } from './formatSide'

type FileId = DiffBox['fileId']

interface RenderModes {
  file1RenderMode?: string | null
  file2RenderMode?: string | null
}

/** Turns the records into items in place, so once only: a second pass would prefix the ids again. */
export function formatMixedDiffData<T extends DiffRecord>(
  records: T[],
  leftFileId: FileId,
  rightFileId: FileId,
  { file1RenderMode, file2RenderMode }: RenderModes = {},
): (T & DiffItem)[] {
  formatInPlace(records, (record) => {
    normalizeDocumentCatalogLevelDiffType(record)
    formatSide(record, 'left', leftFileId, file1RenderMode)
    formatSide(record, 'right', rightFileId, file2RenderMode)
  })
  return records
}

/** Formats the differences of two PDF documents. */
export function formatDiffData<T extends DiffRecord>(records: T[], leftFileId: FileId, rightFileId: FileId) {
  return formatMixedDiffData(records, leftFileId, rightFileId)
}

/** Gives copies, which keep type and sub-type apart. */
export function formatHtmlDiffData(records: readonly DiffRecord[]): HtmlDiffItem[] {
  const detailOf = shareTypeDetails()
  return records
    .map(normalizeDocumentCatalogLevelDiffType)
    .map((record) => ({ ...record, diffType: detailOf(getDiffFilterType(record)) }))
}

/** The steps that all kinds of result share. `formatSides` must set the boxes of both sides. */
export function formatInPlace<T extends DiffRecord>(
  records: (T & Partial<DiffItem>)[],
  formatSides: (record: T) => void,
): asserts records is (T & DiffItem)[] {
  const detailOf = shareTypeDetails()
  for (const record of records) {
    if (record.cmp_id !== undefined && record.cmp_id !== null) record.id = `${record.cmp_id}_${record.id}`
    formatSides(record)
    updateSubFileId(record)
    record.diffType = detailOf(record.type)
  }
}

function formatSide(record: DiffRecord & Partial<DiffItem>, side: Side, fileId: FileId, mode?: string | null): void {
  if (normalizeRenderMode(mode) === 'html') formatHtmlSideDiffData(record, side)
  else formatPdfSideDiffData(record, side, fileId)
}

/** Thousands of differences have a dozen types between them. */
function shareTypeDetails(): (type: string) => DiffTypeDetail {
  const details = new Map<string, DiffTypeDetail>()
  return (type) => {
    const detail = details.get(type) ?? getDiffTypeDetail(type)
    details.set(type, detail)
    return detail
  }
}
