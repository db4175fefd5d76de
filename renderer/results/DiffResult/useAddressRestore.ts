import { nextTick, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { formateQueryArrayData } from '@/base/address/formateQueryArrayData'
import { queryText } from '@/base/address/queryText'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import { DIFF_TYPE } from '@/store/differenceTypes'
import type { DiffItem } from '@/store/formatDiff'
import { listTypes } from '@/store/modules/typeList'
import { store } from '@/store/store'
import { settleTypeChoice } from '../difference-list/settleTypeChoice'
import { iframePostMessageToParent } from '../toolbar/iframePostMessageToParent'
import type { ResultParts } from './ResultParts'
import type { CurrentDiff } from './useCurrentDiff'
import type { ListPanel } from './useListPanel'

interface Page {
  parts: ResultParts
  current: CurrentDiff
  /** Absent on a page without the difference list. */
  listPanel?: ListPanel
  isReady: () => boolean
}

/** Brings back the filter and the difference that the address names, once documents and differences are there. */
export function useAddressRestore({ parts, current, listPanel, isReady }: Page) {
  const { pdfCompare, diffTypePanel } = parts
  const route = useRoute()
  const router = useRouter()
  const documentAndDataReady = shallowRef(false)

  /** They are outside every ordinary filter. They get their own when a link names one, and when nothing else differs. */
  function revealHeaderOrFooter(wantedId: string) {
    const { diffResult } = store.state.pdfDiffResultModule
    const isInMargin = ({ diffType }: DiffItem) => diffType.category === DIFF_TYPE.HEADER_FOOTER
    const isAllThereIs = !route.query.type && diffResult.every(isInMargin)
    const diff = diffResult.find(({ id }) => String(id) === wantedId) ?? (isAllThereIs ? diffResult.at(0) : undefined)
    if (!diff || !isInMargin(diff)) return
    const filter = { type: 'category', activeTypes: [diff.type] }
    updateRouteQuery(router, filter)
    diffTypePanel.value?.changeActiveDiffType(filter)
  }

  /** Types of this result that make up no entry of the filter panel were ticked in the difference list. */
  async function restoreFilter() {
    const { type } = route.query
    const activeTypes = formateQueryArrayData(route.query.activeTypes)
    if (diffTypePanel.value?.changeActiveDiffType({ type, activeTypes }) || type !== 'category') return
    // A panel that does not follow the list filters by ids of its own, under which these types may show nothing.
    if (!diffTypePanel.value?.followTypes) return
    const known = listTypes(store.state.pdfDiffResultModule.diffTypes).filter((key) => activeTypes.includes(key))
    if (known.length > 0 && known.length === activeTypes.length) await listPanel?.openWithTypes(settleTypeChoice(known))
  }

  async function handleFileAndDataReady() {
    const resultId = queryText(route.query, 'resultId')
    await restoreFilter()
    if (current.indexOf(resultId) === -1 && featurePerimeter.enableIgnoreHeaderFooter()) revealHeaderOrFooter(resultId)

    await nextTick()
    const index = current.indexOf(resultId)
    if (index === -1) {
      current.restartSelection(true)
    } else {
      current.selectDiffItem(index)
      pdfCompare.value?.scrollDiffControlsBar()
    }
    if (platformPerimeter.isEldrin()) iframePostMessageToParent({ event: 'tavrelle-compare-ready' })
    documentAndDataReady.value = true
  }

  // after the render, by which the filter panel has its options
  watch(isReady, handleFileAndDataReady, { flush: 'post', once: true })

  return { documentAndDataReady }
}
