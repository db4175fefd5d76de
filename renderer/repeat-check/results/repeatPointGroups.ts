import { groupBy, partition, sortBy } from 'lodash-es'
import type { DiffId } from '@/session/protocol/DiffRecord'

/** One repeat point, as the panel lists it. */
export interface RepeatPanelItem {
  id: DiffId
  /** Counted from 1; empty for a side without pages. */
  leftPageNumber: number | ''
  rightPageNumber: number | ''
  /** What the right document says. */
  texts: string[]
  /** Equal for points with the same left passage at the same place. */
  key: string
}

/** The points of one left passage, in the order of the list. Never empty. */
export type RepeatPointGroup = readonly RepeatPanelItem[]

export type PanelTab = 'oneToMany' | 'oneToOne' | 'ignored'

function groupByKey(items: readonly RepeatPanelItem[]): RepeatPointGroup[] {
  // the prefix keeps keys that look like numbers in the order in which they come
  const groups = Object.values(groupBy(items, ({ key }) => `key ${key}`))
  return sortBy(groups, ([{ id }]) => (typeof id === 'number' ? id : 0))
}

export function repeatPointGroups(
  items: readonly RepeatPanelItem[],
  ignoreIds: readonly DiffId[],
): Record<PanelTab, RepeatPointGroup[]> {
  const ignoredIds = new Set(ignoreIds)
  const [ignored, others] = partition(items, ({ id }) => ignoredIds.has(id))
  const [oneToMany, oneToOne] = partition(groupByKey(others), (group) => group.length > 1)
  return { oneToMany, oneToOne, ignored: groupByKey(ignored) }
}

/** A group is found by the texts of its first point. */
export function filterGroups(groups: readonly RepeatPointGroup[], keyword: string): readonly RepeatPointGroup[] {
  if (!keyword) return groups
  const wanted = keyword.toLowerCase()
  return groups.filter(([{ texts }]) => texts.some((text) => text?.toLowerCase().includes(wanted)))
}
