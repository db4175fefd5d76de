import { t } from '@/base/i18n'
import {
  ALL_CATEGORIES,
  ALL_TYPES,
  CATEGORIES_NAME,
  DIFF_TYPE,
  EXTRA_DIFF_TYPE_LIST,
  SECONDARY_CATEGORIES,
} from '@/store/differenceTypes'
import type { DiffTypeGroup, DiffTypeMember } from '@/store/formatDiff'
import { listTypes } from '@/store/modules/typeList'
import { entriesOf, type FilterCategoryOption, type FilterLabel, hasEntries, withSumEntry } from './filterOptions'

/** One switch of the all-differences tab. */
export interface AllTabOption {
  name: string
  /** A category, or "all". */
  category: string
  ids: DiffTypeMember[]
  types: string[]
  /** How many of `ids` are switched on. */
  surplusCount: number
}

type Members = readonly DiffTypeMember[]

const idsOf = (members: Members) => new Set(members.map(({ id }) => id))

const distinct = (members: Members) => [...new Map(members.map((member) => [member.id, member])).values()]

function without(members: Members, removed: Members): DiffTypeMember[] {
  const ids = idsOf(removed)
  return members.filter(({ id }) => !ids.has(id))
}

/** Whether a category is one entry, filtered by its members: a font difference has a type of another category. */
export function isFilteredByIds(category: string): boolean {
  return SECONDARY_CATEGORIES.includes(category) && category !== DIFF_TYPE.CHAPTER_TITLE
}

export function getZoltraDiffTypeOptions(groups: readonly DiffTypeGroup[]): FilterCategoryOption[] {
  // the tab of all differences leaves headers and footers out, so without a row they could not be seen at all
  return [...ALL_CATEGORIES, DIFF_TYPE.HEADER_FOOTER]
    .map((category) => {
      const entries = entriesOf(groups, category, ({ text }) => (isFilteredByIds(category) ? t('全部') : text))
      return {
        name: t(CATEGORIES_NAME[category] ?? '页眉页脚差异'),
        category: SECONDARY_CATEGORIES.includes(category) ? category : 'diff',
        types: withSumEntry(entries, t('全部')),
      }
    })
    .filter(hasEntries)
}

export function getAllTabOptions(groups: readonly DiffTypeGroup[], active: Members): AllTabOption[] {
  const activeIds = idsOf(active)
  const categoryOf = ({ type, category }: DiffTypeGroup) => (type === ALL_TYPES ? ALL_TYPES : category)
  const categories = new Set(groups.flatMap((group) => categoryOf(group) ?? []))

  return [...categories].map((category) => {
    const own = groups.filter((group) => categoryOf(group) === category)
    const ids = own.flatMap(({ data }) => data)
    const isAll = category === ALL_TYPES
    return {
      name: isAll ? '' : t(CATEGORIES_NAME[category] ?? ''),
      category,
      ids,
      types: isAll ? listTypes(groups, EXTRA_DIFF_TYPE_LIST) : listTypes(own),
      surplusCount: ids.filter(({ id }) => activeIds.has(id)).length,
    }
  })
}

/** A category that is partly on goes off. */
export function toggleCategory(active: Members, { ids, surplusCount }: AllTabOption): DiffTypeMember[] {
  return surplusCount > 0 ? without(active, ids) : distinct([...ids, ...active])
}

/** The differences that belong to these categories and to no other. */
export function membersOfOnly(options: readonly AllTabOption[], categories: readonly unknown[]): DiffTypeMember[] {
  const wanted = options.filter(({ category }) => categories.includes(category))
  const others = options.filter((option) => option.category !== ALL_TYPES && !wanted.includes(option))
  return without(
    distinct(wanted.flatMap(({ ids }) => ids)),
    others.flatMap(({ ids }) => ids),
  )
}

/** The types as the difference list ticks them: "all" stands for none and for every one. */
export function toTypeSelection(types: readonly string[], groups: readonly DiffTypeGroup[]): string[] {
  const chosen = new Set(types.filter((type) => type !== ALL_TYPES))
  const isEveryType = listTypes(groups).every((type) => chosen.has(type))
  return chosen.size === 0 || isEveryType ? [ALL_TYPES] : [...chosen]
}

export function describeAllTab(active: Members): FilterLabel {
  return { name: t('所有差异点'), count: active.length }
}
