import { mapValues } from 'lodash-es'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import type { DiffId } from '@/session/protocol/DiffRecord'
import {
  filterGroups,
  type PanelTab,
  type RepeatPanelItem,
  type RepeatPointGroup,
  repeatPointGroups,
} from './repeatPointGroups'

/** How many cards are added at a time. */
const PAGE_SIZE = 20
const FIRST_PAGES = { oneToMany: 1, oneToOne: 1, ignored: 1 }

export const PANEL_TABS: readonly PanelTab[] = ['oneToMany', 'oneToOne', 'ignored']

export interface PanelInputs {
  list: readonly RepeatPanelItem[]
  ignoreIds: readonly DiffId[]
  currentId?: DiffId
}

/** The cards of the open tab. The tab and its loaded pages follow the current point. */
export function usePanelGroups(inputs: Readonly<PanelInputs>) {
  const activeTab = shallowRef<PanelTab>('oneToMany')
  const searchKeyword = shallowRef('')
  const loadedPages = shallowReactive({ ...FIRST_PAGES })

  const groups = computed(() => repeatPointGroups(inputs.list, inputs.ignoreIds))
  const found = computed(() => mapValues(groups.value, (ofTab) => filterGroups(ofTab, searchKeyword.value)))
  const shownGroups = computed(() => found.value[activeTab.value].slice(0, loadedPages[activeTab.value] * PAGE_SIZE))
  const noMore = computed(() => shownGroups.value.length === found.value[activeTab.value].length)

  const isGroupActive = (group: RepeatPointGroup) => group.some(({ id }) => id === inputs.currentId)

  function syncActiveState() {
    const tab = PANEL_TABS.find((name) => groups.value[name].some(isGroupActive))
    if (!tab) return
    activeTab.value = tab
    const position = found.value[tab].findIndex(isGroupActive)
    loadedPages[tab] = Math.max(loadedPages[tab], Math.ceil((position + 1) / PAGE_SIZE))
  }

  function loadMore() {
    if (!noMore.value) loadedPages[activeTab.value]++
  }

  // Sync, so that following the current point comes after it.
  watch([groups, searchKeyword], () => Object.assign(loadedPages, FIRST_PAGES), { flush: 'sync' })
  watch([groups, () => inputs.currentId], syncActiveState, { immediate: true })

  return { activeTab, searchKeyword, found, shownGroups, noMore, isGroupActive, loadMore }
}
