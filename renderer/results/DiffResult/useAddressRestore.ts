import { nextTick, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { formateQueryArrayData } from '@/base/address/formateQueryArrayData'
import { queryText } from '@/base/address/queryText'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import { DIFF_TYPE } from '@/store/differenceTypes'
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

  /** Headers and footers are outside every ordinary filter, so a link to one must bring its own. */
  function revealHeaderOrFooter(wantedId: string) {
    const diff = store.state.pdfDiffResultModule.diffResult.find(({ id }) => String(id) === wantedId)
    if (diff?.diffType.category !== DIFF_TYPE.HEADER_FOOTER) return
    const filter = { type: 'category', activeTypes: [diff.type] }
    updateRouteQuery(router, filter)
    diffTypePanel.value?.changeActiveDiffType(filter)
  }

  /** Types of this result that make up no entry of the filter panel were ticked in the difference list. */
  async function restoreFilter() {
    const { type } = route.query
    const activeTypes = formateQueryArrayData(route.query.activeTypes)
    if (diffTypePanel.value?.changeActiveDiffType({ type, activeTypes }) || type !== 'category') return
    // a panel that does not follow the list would name another filter than the one in force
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
