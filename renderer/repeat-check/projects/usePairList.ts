import { reactive } from 'vue'
import { type ReAnalysisMark, requestReAnalysis } from '@/lists/actions/requestReAnalysis'
import { injectListFunction, type ReAnalysisRequest } from '@/lists/listFunctions'
import type { SearchParams } from '@/lists/searchQuery'
import { useSubListPaging } from '@/lists/useSubListPaging'
import { withBareNames } from '@/lists/withBareNames'
import { fetchCompareList } from '@/session/api/compares'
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
  const { pager, orderBy, selection, ...paging } = useSubListPaging(props.id, () => load())
  const { rows, load, ...state } = usePolledRows(selection, fetchPage, isNeedFreshFileList)

  async function fetchPage() {
    const query = { container_id: props.id, ...pager, ...orderBy.value, ...props.searchParams }
    const { data } = await fetchCompareList(query)
    return { ...data, items: data.items.map(withBareNames) }
  }

  async function setReParsing(id: number, data: ReAnalysisRequest['data'], params?: ReAnalysisRequest['params']) {
    function markRow(mark: ReAnalysisMark) {
      rows.value = rows.value.map((row) => (row.id === id ? { ...row, ...mark } : row))
    }
    if (await requestReAnalysis(() => reAnalysis({ id, data, params }), markRow)) load()
  }

  load()

  return reactive({ ...state, ...paging, rows, pager, orderBy, setReParsing })
}
