/*
 * Prepares the comparison of one main document with several sub files. Each record gets a place in
 * the main document and a type detail, and each sub difference gets its own boxes for both sides;
 * this happens in the records themselves. Analysis findings are then merged in and the whole is
 * sorted by place. The type list is built separately, from the records' ids and types alone.
 */
import { compareNumbers } from '@/base/values/compareNumbers'
import { MULTI_DIFF_TYPE_TEXT } from '@/session/api/codes'
import type { Side } from '@/session/protocol/DiffRecord'
import { type MultiDiffRecord, SUB_DIFF_KEYS } from '@/session/protocol/MultiDiffRecord'
import { type DiffTypeDetail, EXTRA_DIFF_TYPE, EXTRA_DIFF_TYPE_LIST, getDiffTypeDetail } from '../differenceTypes'
import type { DiffBox } from './DiffItem'
import { formateMultiAnalysisData } from './formatAnalysisData'
import { formatBox, isSameRect } from './formatBox'
import { formatTextBoxes } from './formatSide'
import { type DiffTypeGroup, groupByType, makeAllGroup, sortGroups } from './getDiffTypes'
import type { AnalysisItem, MultiDiffItem, Place, SubDiff, SubFileIds } from './MultiDiffItem'

type FileId = DiffBox['fileId']

/** Differences and checks in one list, in the reading order of the main document. */
export function formatMultiDiffData(
  records: MultiDiffRecord[],
  analysisItems: readonly AnalysisItem[],
  mainFileId: FileId,
  subFileIds: SubFileIds,
): MultiDiffItem[] {
  // Infinity sends items without a place to the end. Two of them subtracted would give NaN, hence
  // a comparison function instead of a minus.
  const page = (item: MultiDiffItem) => item.leftFirstBox?.page ?? Number.POSITIVE_INFINITY
  const top = (item: MultiDiffItem) => item.leftFirstBox?.outline[1] ?? Number.POSITIVE_INFINITY
  // The spread makes a new array, so sorting leaves the order of `records` alone, though the items
  // are the same objects. The top edge counts only when the pages are equal.
  return [...formateMultiDefaultData(records, mainFileId, subFileIds), ...formateMultiAnalysisData(analysisItems)].sort(
    (a, b) => compareNumbers(page(a), page(b)) || compareNumbers(top(a), top(b)),
  )
}

/** Turns the records into items in place. */
export function formateMultiDefaultData(
  records: MultiDiffRecord[],
  mainFileId: FileId,
  subFileIds: SubFileIds,
): MultiDiffItem[] {
  // The call is an assertion: after it the compiler accepts `records` as items without a cast.
  formatRecords(records, mainFileId, subFileIds)
  return records
}

export function getMultiDiffTypes(records: readonly MultiDiffRecord[]): DiffTypeGroup[] {
  // `types` is copied too, so that the groups share no array with the records.
  const members = records.map(({ id, type, types }) => ({ id, type, types: types && [...types] }))
  const groups = [...groupByType(members)].map(([type, data]) => ({ ...getKindDetail(type), data, count: data.length }))
  // "all" lists everything but equal content, while its count also leaves out the other extra
  // types, so the count can be smaller than the list.
  const listed = groups.filter(({ type }) => type !== EXTRA_DIFF_TYPE.EQUAL)
  const counted = groups.filter(({ type }) => !EXTRA_DIFF_TYPE_LIST.includes(type))
  return [makeAllGroup(listed, counted), ...sortGroups(groups)]
}

function getKindDetail(kind: string): DiffTypeDetail {
  return getDiffTypeDetail(kind, MULTI_DIFF_TYPE_TEXT[kind])
}

function formatRecords(
  records: (MultiDiffRecord & Partial<MultiDiffItem>)[],
  mainFileId: FileId,
  subFileIds: SubFileIds,
): asserts records is MultiDiffItem[] {
  for (const record of records) {
    record.leftFirstBox = findPlace(record)
    record.diffType = getKindDetail(record.type)
    for (const key of SUB_DIFF_KEYS) {
      const subDiff = record[key]
      const subFileId = subFileIds[key]
      // A sub file without an id, or one that the difference does not concern, is skipped on both
      // sides and gets no box fields.
      if (!subFileId || !subDiff || Object.keys(subDiff).length === 0) continue

      const type = subDiff.type ?? record.type
      formatSubDiffSide(subDiff, 'left', mainFileId, { boxType: type, blockType: type })
      // Right blocks carry the record's own type, unlike the left ones: with "change" holding a
      // "chars_change", the right boxes are "chars_change" and the right blocks "change".
      formatSubDiffSide(subDiff, 'right', subFileId, { boxType: type, blockType: record.type })
    }
  }
}

/**
 * Looks at the first page entry only, and prefers changed text to outlines. If that entry has no
 * rectangle, the item has no place.
 */
function findPlace({ left_box_key, left_outline_key }: MultiDiffRecord): Place | null {
  const pair = left_box_key?.[0] ?? left_outline_key?.[0]
  const outline = pair?.[1][0]
  return pair && outline ? { page: pair[0], outline } : null
}

function formatSubDiffSide(
  subDiff: SubDiff,
  side: Side,
  fileId: FileId,
  { boxType, blockType }: { boxType: string; blockType: string },
): void {
  // The type is set on a copy, so a sub difference without a type of its own stays without one.
  const boxes = formatTextBoxes({ ...subDiff, type: boxType }, side, fileId)
  const outlines = subDiff[`${side}_outline`]
  if (outlines) subDiff[`${side}Blocks`] = formatBox(outlines, fileId, blockType)
  // Taken before the fillings are filtered out, so a difference that consists only of a filling
  // still has a place to go to. The blocks must be set by now, as they are the fallback.
  subDiff[`${side}FirstBox`] = boxes[0] ?? subDiff[`${side}Blocks`]?.[0] ?? null

  // A filled-in blank is drawn as a filling, and not a second time as changed text.
  const fillings = subDiff.filling_boxes ?? []
  const fillingBoxes = fillings.flatMap((filling) => formatBox(filling[side], fileId, filling.type))
  // Once there are fillings, a side that has none of them gets an empty list.
  if (fillings.length > 0) subDiff[`${side}FillingBoxes`] = fillingBoxes
  subDiff[`${side}Boxes`] = boxes.filter(
    (box) => !fillingBoxes.some(({ page, outline }) => page === box.page && isSameRect(outline, box.outline)),
  )
}
