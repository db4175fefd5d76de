import { computed, nextTick, type Ref, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { formateQueryArrayData } from '@/base/address/formateQueryArrayData'
import { queryText } from '@/base/address/queryText'
import { sheetOf } from '@/comparison/html-viewer/serverAttributes'
import { platformPerimeter } from '@/session/perimeters'
import type { Side } from '@/session/protocol/DiffRecord'
import { HEADER_FOOTER_TYPES } from '@/store/differenceTypes'
import { listTypes } from '@/store/modules/typeList'
import { store } from '@/store/store'
import type { FilterPanel } from '../DiffResult/ResultParts'
import { filterHtmlDiffs, isInHeaderOrFooter } from './filterHtmlDiffs'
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

  const filteredDiffResult = computed(() => filterHtmlDiffs(result.diffResult, result.diffFilters))
  const sync = useHtmlSync(parts, filteredDiffResult)

  async function handleLeftHtmlRendered() {
    const { type, activeTypes } = route.query
    const resultId = queryText(route.query, 'resultId')
    sync.bindDomEvents()
    sync.renderSVGContainer()
    const isFiltered = filterPanel.value?.changeActiveDiffType({
      type,
      activeTypes: formateQueryArrayData(activeTypes),
    })
    if (!isFiltered) revealHeaderOrFooter(resultId)
    const index = filteredDiffResult.value.findIndex(({ id }) => String(id) === resultId)
    await showAnew(Math.max(index, 0))
  }

  /** Headers and footers are outside the first filter, so a link to one must bring its own. */
  function revealHeaderOrFooter(resultId: string) {
    if (!result.diffResult.some((diff) => String(diff.id) === resultId && isInHeaderOrFooter(diff))) return
    const activeTypes = listTypes(result.diffTypes).filter((type) => HEADER_FOOTER_TYPES.includes(type))
    filterPanel.value?.changeActiveDiffType({ type: 'category', activeTypes })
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
