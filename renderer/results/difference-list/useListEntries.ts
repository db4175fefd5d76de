import { computed, onScopeDispose, shallowRef } from 'vue'
import { failureMessage } from '@/session/errors/failureMessage'
import { t } from '@/shell/i18n'
import { notification } from '@/shell/notification'
import type { CompareId, DiffId } from '@/store/formatDiff'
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
/** On the way to an entry far down. Ten at a time, the last of 5,000 would take 500 requests in a row. */
const LEAP_SIZE = 200

export interface ListSource {
  readonly compareId: CompareId
  readonly filteredDiffResult: readonly ListedDiff[]
  /** The differences came without their texts. */
  readonly lazyLoad?: boolean
  readonly reverse?: boolean
}

/** The entries of the difference list. Entry k belongs to difference k; those that need a request come in batches. */
export function useListEntries(source: ListSource) {
  const result = store.state.pdfDiffResultModule

  const entries = shallowRef<readonly ListEntry[]>([])
  const isError = shallowRef(false)
  const batchUnderWay = shallowRef<Promise<boolean>>()
  const noMore = computed(() => entries.value.length >= source.filteredDiffResult.length)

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
    notification.error(failureMessage(failure))
    isError.value = true
  }

  async function appendBatch(wantedIndex: number): Promise<boolean> {
    const number = listNumber
    const start = entries.value.length
    const size = wantedIndex - start > LEAP_SIZE / 2 ? LEAP_SIZE : BATCH_SIZE
    const batch = source.filteredDiffResult.slice(start, start + size)
    try {
      await fetchContexts(batch.map(({ id }) => id).filter((id) => !(id in result.cacheContexts)))
      if (number !== listNumber) return false
      if (start === 0 && isLegacyFormat(result.cacheContexts)) notification.warning(t('重新比对后，查看最新数据'))
      entries.value = [...entries.value, ...formatEntries(batch, result.cacheContexts, source.reverse)]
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
  async function loadBatch(wantedIndex = 0): Promise<boolean> {
    if (noMore.value || !source.lazyLoad) return false
    batchUnderWay.value ??= appendBatch(wantedIndex)
    return batchUnderWay.value
  }

  async function rebuild(): Promise<void> {
    listNumber++
    batchUnderWay.value = undefined
    entries.value = []
    if (source.lazyLoad) return void (await loadBatch())
    try {
      entries.value = source.filteredDiffResult.map(formatLegacyEntry)
    } catch (failure) {
      report(failure)
    }
  }

  return { entries, loading: computed(() => batchUnderWay.value !== undefined), noMore, isError, loadBatch, rebuild }
}
