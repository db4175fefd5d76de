import { computed, nextTick, type Ref, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { formateQueryArrayData } from '@/base/address/formateQueryArrayData'
import { queryText } from '@/base/address/queryText'
import { sheetOf } from '@/comparison/html-viewer/serverAttributes'
import { platformPerimeter } from '@/session/perimeters'
import type { Side } from '@/session/protocol/DiffRecord'
import { isDiffTypeMatchedByFilters } from '@/store/differenceTypes'
import { store } from '@/store/store'
import type { FilterPanel } from '../DiffResult/ResultParts'
import type { HtmlResultParts } from './HtmlResultParts'
import { useHtmlSync } from './useHtmlSync'

/** Which differences are listed, which one is current and how they are shown: from the address at first, then as the user chooses. */
export function useHtmlSelection(parts: HtmlResultParts, filterPanel: Readonly<Ref<FilterPanel | null>>) {
  const route = useRoute()
  const result = store.state.htmlDiffResultModule

  const { isShowAllDiffs } = route.query
  const isOnlyShowCurrentDiff = shallowRef(
    isShowAllDiffs === undefined ? !platformPerimeter.isZoltra() : isShowAllDiffs === 'false',
  )
  const isOnlyShowDiffs = shallowRef(route.query.isOnlyShowDiffs === 'true')

  const filteredDiffResult = computed(() => {
    const { ids, types } = result.diffFilters
    const wanted = ids && new Set(ids.map(({ id }) => id))
    return result.diffResult.filter((diff) => (wanted?.has(diff.id) ?? true) && isDiffTypeMatchedByFilters(diff, types))
  })
  const sync = useHtmlSync(parts, filteredDiffResult)

  async function handleLeftHtmlRendered() {
    const { type, activeTypes } = route.query
    const resultId = queryText(route.query, 'resultId')
    sync.bindDomEvents()
    sync.renderSVGContainer()
    filterPanel.value?.changeActiveDiffType({ type, activeTypes: formateQueryArrayData(activeTypes) })
    const index = filteredDiffResult.value.findIndex(({ id }) => String(id) === resultId)
    await showAnew(Math.max(index, 0))
  }

  /** Once the panes have hidden what they are to hide, lays the icons out anew and shows a difference. */
  async function showAnew(index: number) {
    await nextTick()
    sync.setLeftDocSize()
    await sync.changeCurrentDiff(index, { rerender: true })
  }

  function handleDiffFiltersChanged() {
    sync.clearCurrentDiff()
    showAnew(0)
  }

  function switchOnlyShowCurrentDiff(isOn: boolean) {
    isOnlyShowCurrentDiff.value = isOn
    showAnew(sync.currentDiffIndex.value)
  }

  function switchOnlyShowDiffs(isOn: boolean) {
    isOnlyShowDiffs.value = isOn
    showAnew(sync.currentDiffIndex.value)
  }

  /** Goes to the sheet's first difference, which takes the other side along. */
  function changeExcelTable(sheet: string, side: Side) {
    const index = filteredDiffResult.value.findIndex(({ id }) => {
      const element = parts.panes[side].value?.getDiffDom(id)
      return element && sheetOf(element) === sheet
    })
    if (index < 0) sync.clearCurrentDiff()
    else sync.changeCurrentDiff(index, { rerender: true })
  }

  return {
    ...sync,
    filteredDiffResult,
    isOnlyShowCurrentDiff,
    isOnlyShowDiffs,
    handleLeftHtmlRendered,
    handleDiffFiltersChanged,
    switchOnlyShowCurrentDiff,
    switchOnlyShowDiffs,
    changeExcelTable,
  }
}
