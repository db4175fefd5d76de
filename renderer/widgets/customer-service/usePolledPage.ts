import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import type { Paged } from '@/session/request/types'
import { useNotices } from '../notices'
import type { PageQuery } from './api'

export const PAGE_SIZE = 10
const REFRESH_MS = 10_000

/** One page of a list, kept fresh for as long as its view lives. A failed load leaves what is shown. */
export function usePolledPage<Row>(fetchPage: (query: PageQuery) => Promise<Paged<Row>>, firstPage = 1) {
  const { notifyFailure } = useNotices()
  const rows = shallowRef<Row[]>([])
  const total = ref(0)
  const shownPage = ref(firstPage)
  /** The page that the user waits for. Absent while the list only refreshes itself, which is silent. */
  const awaitedPage = ref<number | undefined>(firstPage)
  /** The last load failed, so no rows does not mean that there are none. */
  const hasFailed = ref(false)
  const loads = new LoadCounter(useLifetime())

  const page = computed({
    get: () => awaitedPage.value ?? shownPage.value,
    set(wanted) {
      awaitedPage.value = wanted
      load()
    },
  })

  async function load() {
    const wanted = page.value
    try {
      await loads.load('page', fetchPage({ page: wanted, size: PAGE_SIZE }), (answer) => {
        rows.value = [...answer.items]
        total.value = answer.total
        shownPage.value = wanted
        awaitedPage.value = undefined
        hasFailed.value = false
      })
    } catch (failure) {
      console.error(failure)
      hasFailed.value = true
      awaitedPage.value = undefined
      if (wanted !== shownPage.value) notifyFailure(failure, '获取数据失败')
    }
  }

  onScopeDispose(polling(load, REFRESH_MS))
  return { page, rows, total, loading: computed(() => awaitedPage.value !== undefined), hasFailed }
}
