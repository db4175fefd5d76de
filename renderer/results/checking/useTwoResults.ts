import { omit } from 'lodash-es'
import { nextTick, onScopeDispose, shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { queryText } from '@/base/address/queryText'
import { getSameFileCompares } from '@/session/api/compares'
import { showFailure } from '@/session/errors/showFailure'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { MergedCompare } from '@/store/modules/pdfDiffResult/state'
import { store } from '@/store/store'

interface ShownResult {
  compareId: number
  reverse?: boolean
}

interface ResultPage {
  showDiffs(id?: DiffId): void
  /** Loads the result anew, without the other's differences. */
  showOwnResult(): void
}

const MERGE_QUERY_KEYS = ['resultId', 'resultCompare', 'resultCompareId', 'resultCompareOnlyDiff']

/** Lays another comparison of the same files beside the one on screen, or merges its differences into it. */
export function useTwoResults(shown: Readonly<ShownResult>, { showDiffs, showOwnResult }: ResultPage) {
  const route = useRoute()
  const router = useRouter()
  const compareOptions = shallowRef<MergedCompare[]>([])
  const compareSelected = shallowRef<number>()
  const compareMode = shallowRef<'split' | 'combine'>('split')
  const onlyDiff = shallowRef(false)

  /** A merge that finds another number here when its answers come has been overtaken. */
  let mergeCount = 0
  onScopeDispose(() => mergeCount++)

  const optionsLoaded = getSameFileCompares(shown.compareId).then(({ data }) => {
    const isCurrent = ({ id }: MergedCompare) => Number(id === shown.compareId)
    compareOptions.value = data.toSorted((a, b) => isCurrent(b) - isCurrent(a))
  }, console.error)

  /** True when the store holds both results now. */
  async function getTwoDiffResult(): Promise<boolean> {
    const merge = ++mergeCount
    await optionsLoaded
    const [cmp1, cmp2] = [shown.compareId, compareSelected.value].map((wanted) =>
      compareOptions.value.find(({ id }) => id === wanted),
    )
    try {
      if (merge !== mergeCount || !cmp1 || !cmp2) return false
      const view = { onlyDiff: onlyDiff.value, reverse: shown.reverse, includesEqual: true }
      await store.dispatch('pdfDiffResultModule/compareTwoDiffResult', { cmp1, cmp2, ...view })
      await nextTick()
      return merge === mergeCount
    } catch (failure) {
      showFailure(failure)
      return false
    }
  }

  /** The selection that follows writes the difference's own id into the address. */
  async function combineDiff(keptId?: DiffId) {
    if (!(await getTwoDiffResult())) return
    const choice = { resultCompareId: compareSelected.value, resultCompareOnlyDiff: String(onlyDiff.value) }
    await router.push({ query: { ...route.query, resultId: keptId, resultCompare: 'true', ...choice } })
    showDiffs(keptId)
  }

  async function endMerge() {
    mergeCount++
    await router.push({ query: omit(route.query, MERGE_QUERY_KEYS) })
    showOwnResult()
  }

  function onCompareChange() {
    if (compareSelected.value === undefined) return endMerge()
    if (compareMode.value === 'combine') return combineDiff()
    const query = { cmp1: shown.compareId, cmp2: compareSelected.value, route: String(route.name) }
    return router.push({ name: 'ResultCompareSplit', query })
  }

  /** Restores the combined display that the address asks for, and then the selection. False when it asks for none. */
  function checkRoute(): boolean {
    const otherId = queryText(route.query, 'resultCompareId')
    const isAsked = route.query.resultCompare === 'true' && otherId !== ''
    compareSelected.value = isAsked ? Number(otherId) : undefined
    onlyDiff.value = isAsked && route.query.resultCompareOnlyDiff === 'true'
    if (isAsked) restoreCombined(queryText(route.query, 'resultId'))
    return isAsked
  }

  async function restoreCombined(resultId: string) {
    compareMode.value = 'combine'
    const merge = mergeCount + 1
    const isMerged = await getTwoDiffResult()
    if (merge !== mergeCount) return
    // The page shows its own result then, and must not look as if it showed two.
    if (!isMerged) compareSelected.value = undefined
    showDiffs(resultId)
  }

  return { compareOptions, compareSelected, compareMode, onlyDiff, combineDiff, onCompareChange, checkRoute }
}
