import { computed, onScopeDispose } from 'vue'
import { polling } from '@/base/timing/polling'
import { fileCompareIntermediateState, isFinishedStatus } from '@/session/api/comparePredicates'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { toCompareFileOption } from '../toolbar/CompareFileOption'

const REFRESH_DELAY_MS = 60_000

/** The comparisons of one main file with several others, kept up to date while any of them is still running. */
export function useOneToMany() {
  const result = store.state.pdfDiffResultModule
  let containerId: CompareId | undefined
  let closePolling = () => {}

  function close() {
    containerId = undefined
    closePolling()
    store.commit('pdfDiffResultModule/SET_OTM_COMPARE_INFO', [])
  }
  onScopeDispose(close)

  function refresh(id: CompareId) {
    if (!result.otmCompareInfo.some(fileCompareIntermediateState)) return closePolling()
    return store.dispatch('pdfDiffResultModule/refreshOtmCompareInfo', id)
  }

  async function fetchContainer(id: CompareId) {
    close()
    containerId = id
    closePolling = polling(() => refresh(id), REFRESH_DELAY_MS, { leading: false })
    await store.dispatch('pdfDiffResultModule/getOtmCompareInfo', id)
  }

  /** Gives the comparison to show: the wanted one, else the first that has finished. */
  async function open(id: CompareId, wantedId: number): Promise<number | undefined> {
    const current = result.otmCompareInfo.at(result.currentOtmIndex)
    // what had not finished at the last look may have by now
    if (id !== containerId || !current || !isFinishedStatus(current)) await fetchContainer(id)
    const wanted = result.otmCompareInfo.findIndex((compare) => compare.id === wantedId)
    if (wanted !== -1) store.dispatch('pdfDiffResultModule/updateCurrentOtmIndex', wanted)
    return result.otmCompareInfo.at(result.currentOtmIndex)?.id
  }

  return { open, close, fileInfoOptions: computed(() => result.otmCompareInfo.map(toCompareFileOption)) }
}
