import { t } from '@/base/i18n'
import {
  ALL_TYPES,
  DIFF_TYPE,
  EXTRA_DIFF_TYPE,
  EXTRA_DIFF_TYPE_LIST,
  HEADER_FOOTER_TYPES,
  MAIN_DOCUMENT_TYPES,
} from '@/store/differenceTypes'
import type { DiffTypeGroup } from '@/store/formatDiff'
import { listTypes, type TypeListState } from '@/store/modules/typeList'
import { mergeNamesakes } from './mergeNamesakes'
import { typesOfAll } from './typesOfAll'

/** One count that can be clicked, and the types it lets through. */
export interface FilterTypeEntry {
  name?: string
  count: number
  types: string[]
  /** The type whose icon stands before the name. */
  iconType?: string
}

/** One row of the filter panel. */
export interface FilterCategoryOption {
  name: string
  /** What it writes into the filter: "diff", "equal", "check" or a secondary category. */
  category: string
  /** The category of the groups it was built from. */
  childrenCategory?: string
  types: FilterTypeEntry[]
}

export interface EntryPosition {
  categoryIndex: number
  typeIndex: number
}

/** A filter as the address carries it. */
export interface AddressFilter {
  type?: unknown
  activeTypes: readonly (string | null)[]
}

type Groups = readonly DiffTypeGroup[]

const TWO_DOCUMENT_ROWS = [
  [DIFF_TYPE.PARAGRAPH, '段落差异'],
  [DIFF_TYPE.TABLE, '表格差异'],
  [DIFF_TYPE.SIMILAR, '疑似差异'],
  [DIFF_TYPE.CHAPTER_TITLE, '章节标题差异'],
  [DIFF_TYPE.DOCUMENT_CATALOG_LEVEL, '章节层级差异'],
  [DIFF_TYPE.HEADER_FOOTER, '页眉页脚差异'],
] as const

const ONE_TO_MANY_ROWS = [
  ['change', '文字改动'],
  ['delete', '删除'],
  ['insert', '新增'],
] as const

const CHECK_ROWS = [
  [DIFF_TYPE.FAULTY_WORDING, '错别字'],
  [DIFF_TYPE.FORMAT_CHECK, '格式错误'],
] as const

const sumCounts = (counted: readonly { count?: number }[]) => counted.reduce((sum, { count = 0 }) => sum + count, 0)

export const hasEntries = (option: FilterCategoryOption) => option.types.length > 0

export function entriesOf(groups: Groups, category: string, nameOf?: (group: DiffTypeGroup) => string) {
  return mergeNamesakes(groups.filter((group) => group.category === category)).map(
    (namesakes): FilterTypeEntry => ({
      name: nameOf?.(namesakes[0]),
      count: sumCounts(namesakes),
      types: listTypes(namesakes),
      iconType: namesakes[0].type,
    }),
  )
}

/** Two or more entries are followed by one for all of them. */
export function withSumEntry(entries: FilterTypeEntry[], name: string): FilterTypeEntry[] {
  if (entries.length < 2) return entries
  return [...entries, { name, count: sumCounts(entries), types: entries.flatMap(({ types }) => types) }]
}

function allDifferencesOption(groups: Groups): FilterCategoryOption {
  const count = groups.find(({ type }) => type === ALL_TYPES)?.count ?? 0
  const types = listTypes(groups, [...MAIN_DOCUMENT_TYPES, ...EXTRA_DIFF_TYPE_LIST])
  return { name: t('所有差异点'), category: 'diff', types: [{ count, types }] }
}

export function getDiffTypeOptions(groups: Groups): FilterCategoryOption[] {
  const rows = TWO_DOCUMENT_ROWS.map(([category, name]) => {
    const entries = entriesOf(groups, category, ({ text }) => text)
    return { name: t(name), category: 'diff', childrenCategory: category, types: withSumEntry(entries, t('全部')) }
  })
  return [allDifferencesOption(groups), ...rows.filter(hasEntries)]
}

export function getMultiDiffTypeOptions(groups: Groups): FilterCategoryOption[] {
  const rows = ONE_TO_MANY_ROWS.map(([kind, name]) => ({
    name: t(name),
    category: 'diff',
    types: entriesOf(groups, kind),
  }))
  return [allDifferencesOption(groups), ...rows.filter(hasEntries)]
}

/** The findings in the main document of a one-to-many comparison. */
export function getMultiMainDiffTypeOptions(groups: Groups): FilterCategoryOption[] {
  const count = sumCounts(CHECK_ROWS.flatMap(([category]) => entriesOf(groups, category)))
  const types = listTypes(groups).filter((type) => MAIN_DOCUMENT_TYPES.includes(type))
  const rows = CHECK_ROWS.map(([category, name]) => ({
    name: t(name),
    category: 'check',
    types: withSumEntry(entriesOf(groups, category), t('全部')),
  }))
  return [{ name: t('全部'), category: 'check', types: [{ count, types }] }, ...rows.filter(hasEntries)]
}

/** The row of identical content, when there is any. */
export function getEqualOptions({ equal: count }: TypeListState['totalDiff']): FilterCategoryOption[] {
  return count ? [{ name: t('无差异'), category: 'equal', types: [{ count, types: [EXTRA_DIFF_TYPE.EQUAL] }] }] : []
}

/** The entry that filters on just these types. Of several it is the last, which has the most telling name. */
export function findEntry(
  options: readonly FilterCategoryOption[],
  wanted: AddressFilter['activeTypes'],
): EntryPosition | undefined {
  const key = (types: typeof wanted) => types.toSorted().join()
  const matches = ({ types }: FilterTypeEntry) => key(types) === key(wanted)
  const categoryIndex = options.findLastIndex(({ types }) => types.some(matches))
  if (categoryIndex === -1) return undefined
  return { categoryIndex, typeIndex: options[categoryIndex].types.findLastIndex(matches) }
}

/** The entry that shows headers and footers, where nothing else differs and "all differences" would be empty. */
export function findLoneHeaders(options: readonly FilterCategoryOption[], groups: Groups): EntryPosition | undefined {
  const types = typesOfAll(groups)
  return types.some((type) => HEADER_FOOTER_TYPES.includes(type)) ? findEntry(options, types) : undefined
}

export function isSamePosition(a: EntryPosition | undefined, b: EntryPosition): boolean {
  return a?.categoryIndex === b.categoryIndex && a.typeIndex === b.typeIndex
}

/** What the filter's button says: "段落差异 > 段落新增" and 12. */
export interface FilterLabel {
  name: string
  count?: number
}

export function describeEntry(options: readonly FilterCategoryOption[], position: EntryPosition): FilterLabel {
  const option = options.at(position.categoryIndex)
  const entry = option?.types.at(position.typeIndex)
  if (!option || !entry) return { name: '' }
  return { name: entry.name ? `${option.name} > ${entry.name}` : option.name, count: entry.count }
}
