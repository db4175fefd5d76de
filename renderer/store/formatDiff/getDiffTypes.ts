import { t } from '@/base/i18n'
import type { DiffId } from '@/session/protocol/DiffRecord'
import {
  ALL_TYPES,
  CATEGORIES_NAME,
  type DiffTypeDetail,
  EXTRA_DIFF_TYPE,
  EXTRA_DIFF_TYPE_LIST,
  foldSubType,
  getDiffTypeDetail,
  getDiffTypeSortKey,
  isFontDiffType,
  type TypedRecord,
} from '../differenceTypes'

export interface DiffTypeMember {
  id: DiffId
  type: string
  /** The fine kinds of a one-to-many difference. */
  types?: string[]
}

/** One entry of a result's type list. Of the detail's fields the group "all" has only type and text. */
export interface DiffTypeGroup extends Partial<DiffTypeDetail> {
  type: string
  text: string
  data: DiffTypeMember[]
  /** Absent when the server's count table lacks the type. */
  count: number | undefined
}

/** The server's number of differences by type. */
export type DiffCounts = Readonly<Record<string, number>>

/** "all", the types in display order, then the font group. Folds each record's sub-type into its type. */
export function getDiffTypes(
  records: readonly (TypedRecord & { id: DiffId })[],
  counts?: DiffCounts | null,
): DiffTypeGroup[] {
  for (const record of records) foldSubType(record)
  const members = records.map(({ id, type }) => ({ id, type }))

  const groups = [...groupByType(members, Object.keys(counts ?? {}))].map(([type, data]) => ({
    ...getDiffTypeDetail(type),
    data,
    count: counts ? counts[type] : data.length,
  }))
  const counted = groups.filter(({ type }) => !EXTRA_DIFF_TYPE_LIST.includes(type))
  return [makeAllGroup(counted, counted), ...sortGroups(groups), ...makeFontGroups(members, groups)]
}

/** The members by type: first the `knownTypes`, even without members, then the others as they appear. */
export function groupByType<T extends DiffTypeMember>(
  members: readonly T[],
  knownTypes: readonly string[] = [],
): Map<string, T[]> {
  const groups = new Map<string, T[]>(knownTypes.map((type) => [type, []]))
  for (const member of members) {
    const group = groups.get(member.type)
    if (group) group.push(member)
    else groups.set(member.type, [member])
  }
  return groups
}

export function sortGroups(groups: readonly DiffTypeGroup[]): DiffTypeGroup[] {
  return groups.toSorted((a, b) => getDiffTypeSortKey(a.type) - getDiffTypeSortKey(b.type))
}

export function makeAllGroup(listed: readonly DiffTypeGroup[], counted: readonly DiffTypeGroup[]): DiffTypeGroup {
  return {
    type: ALL_TYPES,
    text: t(CATEGORIES_NAME[ALL_TYPES]),
    data: listed.flatMap(({ data }) => data),
    count: counted.reduce((sum, { count = 0 }) => sum + count, 0),
  }
}

function makeFontGroups(members: readonly DiffTypeMember[], groups: readonly DiffTypeGroup[]): DiffTypeGroup[] {
  const fontTypes = new Set(groups.map(({ type }) => type).filter(isFontDiffType))
  const data = members.filter(({ type }) => fontTypes.has(type))
  if (data.length === 0) return []
  const type = EXTRA_DIFF_TYPE.FONT_FORMAT_TYPE
  return [{ ...getDiffTypeDetail(type), category: type, data, count: data.length }]
}
