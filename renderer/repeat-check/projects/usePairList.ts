import { reactive, shallowRef } from 'vue'
import { requestReAnalysis } from '@/lists/actions/requestReAnalysis'
import { injectListFunction, type ReAnalysisRequest } from '@/lists/listFunctions'
import type { SearchParams } from '@/lists/searchQuery'
import type { ListOrder } from '@/lists/table/ListColumn'
import { withBareNames } from '@/lists/withBareNames'
import { fetchCompareList } from '@/session/api/compares'
import { initPaginationInfo, setPaginationInfo } from '@/store/modules/paginationCache'
import { isNeedFreshFileList } from './repeatCheckStatus'
import { usePolledRows } from './usePolledRows'

export interface PairListProps {
  /** The project's. */
  id: number
  /** Goes with every request. */
  searchParams: SearchParams
}

/** What the page may do with the list of an open project. */
export type ReParsing = Pick<ReturnType<typeof usePairList>, 'setReParsing'>

/** One page of a project's pairs. */
export function usePairList(props: PairListProps) {
  const reAnalysis = injectListFunction('reAnalysis')
  const pageSizeKey = `folder-list-${props.id}`
  const pager = reactive({ page: 1, size: 10 })
  initPaginationInfo(pageSizeKey, pager)
  const order = shallowRef<ListOrder>({})
  const { rows, load, ...state } = usePolledRows(fetchPage, isNeedFreshFileList)

  async function fetchPage() {
    const { data } = await fetchCompareList({ container_id: props.id, ...pager, ...order.value, ...props.searchParams })
    return { ...data, items: data.items.map(withBareNames) }
  }

  function sortChange(chosen: ListOrder) {
    order.value = chosen
    load()
  }

  function pageChange(page: number) {
    pager.page = page
    load()
  }

  function sizeChange(size: number) {
    pager.size = size
    setPaginationInfo(pageSizeKey, pager)
    pageChange(1)
  }

  async function setReParsing(id: number, data: ReAnalysisRequest['data'], params?: ReAnalysisRequest['params']) {
    function markRow(re_parsing: boolean) {
      rows.value = rows.value.map((row) => (row.id === id ? { ...row, re_parsing } : row))
    }
    if (await requestReAnalysis(() => reAnalysis({ id, data, params }), markRow)) load()
  }

  load()

  return reactive({ ...state, rows, pager, order, sortChange, pageChange, sizeChange, setReParsing })
}
