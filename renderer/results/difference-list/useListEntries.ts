import { computed, onScopeDispose, shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import {
  formatEntries,
  formatLegacyEntry,
  isLegacyFormat,
  type ListEntry,
  type ListedDiff,
  NeedRematchError,
} from './unitDiff'

const BATCH_SIZE = 10
/** An entry further than this from the loaded ones starts the list anew, without all those in between. */
const WALKING_DISTANCE = 5 * BATCH_SIZE

export interface ListSource {
  readonly compareId: CompareId
  readonly filteredDiffResult: readonly ListedDiff[]
  /** The differences came without their texts. */
  readonly lazyLoad?: boolean
  readonly reverse?: boolean
}

export type ListEntries = ReturnType<typeof useListEntries>

/** The entries of the difference list: those of one unbroken run of differences, which grows by batches. */
export function useListEntries(source: ListSource) {
  const result = store.state.pdfDiffResultModule

  const entries = shallowRef<readonly ListEntry[]>([])
  /** The difference that the first entry belongs to. */
  const firstIndex = shallowRef(0)
  const endIndex = computed(() => firstIndex.value + entries.value.length)
  const isError = shallowRef(false)
  const batchUnderWay = shallowRef<Promise<boolean>>()
  const noMore = computed(() => endIndex.value >= source.filteredDiffResult.length)

  /** Counts the lists, so that the batch of an earlier one is not added to a later one. */
  let listNumber = 0
  onScopeDispose(() => listNumber++)

  async function fetchContexts(diffIds: DiffId[]) {
    if (diffIds.length === 0) return
    const { shareKey } = store.state.shareModule
    if (shareKey) await store.dispatch('pdfDiffResultModule/fetchSharedContexts', { diffIds, shareKey })
    else await store.dispatch('pdfDiffResultModule/fetchContexts', { diffIds, compareId: source.compareId })
  }

  function report(failure: unknown) {
    if (failure instanceof NeedRematchError) return notification.warning(t('请重新比对后，再查看差异点列表'))
    console.error(failure)
    showFailure(failure)
    isError.value = true
  }

  function insert(start: number, batch: readonly ListEntry[]) {
    if (start === endIndex.value) {
      entries.value = [...entries.value, ...batch]
      return
    }
    const adjoins = start + batch.length === firstIndex.value
    entries.value = adjoins ? [...batch, ...entries.value] : batch
    firstIndex.value = start
  }

  async function addBatch(start: number): Promise<boolean> {
    const number = listNumber
    const batch = source.filteredDiffResult.slice(start, start + BATCH_SIZE)
    try {
      await fetchContexts(batch.map(({ id }) => id).filter((id) => !(id in result.cacheContexts)))
      if (number !== listNumber) return false
      if (start === 0 && isLegacyFormat(result.cacheContexts)) notification.warning(t('重新比对后，查看最新数据'))
      insert(start, formatEntries(batch, result.cacheContexts, source.reverse))
      isError.value = false
      return true
    } catch (failure) {
      if (number === listNumber) report(failure)
      return false
    } finally {
      if (number === listNumber) batchUnderWay.value = undefined
    }
  }

  /** Tells whether the list has grown. Whoever asks while a batch is under way waits for that one. */
  async function loadBatch(start: number): Promise<boolean> {
    if (!source.lazyLoad || !source.filteredDiffResult[start]) return false
    batchUnderWay.value ??= addBatch(start)
    return batchUnderWay.value
  }

  const loadLater = () => loadBatch(endIndex.value)
  const loadEarlier = () => loadBatch(firstIndex.value - BATCH_SIZE)

  /** One batch on the way to the entry of this difference. */
  function loadTowards(index: number): Promise<boolean> {
    const isNear = index >= firstIndex.value - WALKING_DISTANCE && index < endIndex.value + WALKING_DISTANCE
    if (!isNear) return loadBatch(index - (index % BATCH_SIZE))
    return index < firstIndex.value ? loadEarlier() : loadLater()
  }

  async function rebuild(): Promise<void> {
    listNumber++
    batchUnderWay.value = undefined
    entries.value = []
    firstIndex.value = 0
    if (source.lazyLoad) return void (await loadLater())
    try {
      entries.value = source.filteredDiffResult.map(formatLegacyEntry)
    } catch (failure) {
      report(failure)
    }
  }

  return {
    entries,
    firstIndex,
    loading: computed(() => batchUnderWay.value !== undefined),
    noMore,
    isError,
    isMissing: (index: number) => index !== -1 && (index < firstIndex.value || index >= endIndex.value),
    loadLater,
    loadEarlier,
    loadTowards,
    rebuild,
  }
}
