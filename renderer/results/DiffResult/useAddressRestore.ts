import { nextTick, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import { queryText } from '@/session/routes/queryText'
import { updateRouteQuery } from '@/shell/updateRouteQuery'
import { DIFF_TYPE } from '@/store/differenceTypes'
import { formateQueryArrayData } from '@/store/formateQueryArrayData'
import { store } from '@/store/store'
import { iframePostMessageToParent } from '../toolbar/iframePostMessageToParent'
import type { ResultParts } from './ResultParts'
import type { CurrentDiff } from './useCurrentDiff'

/** Brings back the filter and the difference that the address names, once documents and differences are there. */
export function useAddressRestore(parts: ResultParts, current: CurrentDiff, isReady: () => boolean) {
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

  async function handleFileAndDataReady() {
    const { type, activeTypes } = route.query
    const resultId = queryText(route.query, 'resultId')
    diffTypePanel.value?.changeActiveDiffType({ type, activeTypes: formateQueryArrayData(activeTypes) })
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
