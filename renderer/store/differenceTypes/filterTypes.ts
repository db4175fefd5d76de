import { DIFF_TYPE, EXTRA_DIFF_TYPE } from './typeKeys'

export interface TypedRecord {
  type: string
  sub_diff_type?: string | null
  /** The type as the server sent it, where a sub-type has been folded into `type`. Documents are marked by it. */
  sentType?: string
}

/** The key by which a record is filtered: its sub-type folded into its type. */
export function getDiffFilterType({ type, sub_diff_type: subType }: TypedRecord): string {
  if (!subType) return type
  if (subType !== EXTRA_DIFF_TYPE.PAGE_HEADER && subType !== EXTRA_DIFF_TYPE.PAGE_FOOTER) return subType
  const change = type.split('_')[1]
  return change ? `${subType}_${change}` : subType
}

export function getDiffFilterTypes(record: TypedRecord): string[] {
  return [...new Set([record.type, getDiffFilterType(record)])].filter(Boolean)
}

/** No list lets everything pass; an empty one nothing. */
export function isDiffTypeMatchedByFilters(record: TypedRecord, types?: readonly string[] | null): boolean {
  return !types || getDiffFilterTypes(record).some((type) => types.includes(type))
}

/** Makes the record's filter type its type, in place. */
export function foldSubType(record: TypedRecord): void {
  if (!record.sub_diff_type) return
  record.sentType = record.type
  record.type = getDiffFilterType(record)
  delete record.sub_diff_type
}

export function normalizeDocumentCatalogLevelDiffType<T extends TypedRecord>(record: T): T {
  if (record.sub_diff_type === DIFF_TYPE.DOCUMENT_CATALOG_LEVEL) foldSubType(record)
  return record
}
