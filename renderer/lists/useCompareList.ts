import { computed, onScopeDispose, reactive, shallowReactive, shallowRef, toRefs, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { isFolder } from '@/session/api/comparePredicates'
import { getProjectUserNames } from '@/session/api/compares'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareListQuery } from '@/session/protocol/CompareRecord'
import { store } from '@/store/store'
import { buildListQuery } from './buildListQuery'
import { pageAfterRemoval, readPager } from './Pager'
import { fillSearchParamsFromURL } from './search'
import type { SearchParams } from './searchQuery'
import type { ListOrder } from './table/ListColumn'
import { useExpandedRows } from './useExpandedRows'
import type { LoadOptions } from './useListLoads'
import { useListUpdates } from './useListUpdates'
import { useSearchAddress } from './useSearchAddress'

const FIRST_PAGE = { page: 1, size: 10 }

function withFeedbackFilter({ feedback, ...params }: SearchParams, isOn: boolean): SearchParams {
  return isOn ? { ...params, feedback: 'wrong' } : params
}

function restoreSearch(): SearchParams {
  const restored: SearchParams = { ...FIRST_PAGE }
  fillSearchParamsFromURL(restored)
  return withFeedbackFilter(restored, featurePerimeter.enableCompareFeedback() && restored.feedback === 'wrong')
}

/** The comparison list's search, order and page, and the rows that they select. */
export function useCompareList(host: { customizeParams?: CompareListQuery; isCommonProjectList?: boolean }) {
  const expandRowKeys = useExpandedRows()
  const selection = shallowReactive({ searchParams: restoreSearch(), orderBy: {} as ListOrder })
  const { searchParams, orderBy } = toRefs(selection)
  const { loadList, ...page } = useListUpdates(selection, getProjectListParams)
  const loadWithAddress = useSearchAddress(() => searchParams.value)

  const feedbackWrongOnly = computed(() => searchParams.value.feedback === 'wrong')
  const createUserNames = shallowRef<string[]>([])
  /** How often a choice of creators took the place of a search, whose controls have to start anew then. */
  const droppedSearches = shallowRef(0)
  const pager = computed(() => ({ ...readPager(searchParams.value, FIRST_PAGE), total: page.total.value }))
  let filterUname: string[] = []

  async function getProjectListParams(): Promise<CompareListQuery> {
    const uploadIds = await store.dispatch('uploadFilesModule/getUploadIds')
    const { customizeParams, isCommonProjectList } = host
    return {
      ...buildListQuery({
        searchParams: searchParams.value,
        orderBy: orderBy.value,
        uploadIds,
        filterUname,
        customizeParams,
      }),
      ...(isCommonProjectList && {
        container_type: 'non_perm',
        container_id: store.state.config.non_perm_container_id,
      }),
    }
  }

  async function fetchFileList(options?: LoadOptions): Promise<void> {
    await loadWithAddress(() => loadList(options))
  }

  /** Somebody who searches for a folder's number wants to see what is in it. */
  function expandFirestRowBySearch() {
    const first = page.rows.value.at(0)
    if ('cmp_id' in searchParams.value && first && isFolder(first)) expandRowKeys.value = [first.id]
  }

  function showOtherRows(params: SearchParams, options?: LoadOptions) {
    searchParams.value = params
    expandRowKeys.value = []
    return fetchFileList(options)
  }

  function searchProject(params: SearchParams = {}) {
    return showOtherRows(withFeedbackFilter({ ...params, ...FIRST_PAGE }, feedbackWrongOnly.value), {
      onLoaded: expandFirestRowBySearch,
    })
  }

  function handleFeedbackFilterChange(isOn: boolean) {
    return showOtherRows(withFeedbackFilter({ ...searchParams.value, page: 1 }, isOn), {
      onLoaded: expandFirestRowBySearch,
    })
  }

  function filterByCreators(nicknames: string[]) {
    filterUname = nicknames.length === createUserNames.value.length ? [] : nicknames
    droppedSearches.value += 1
    return searchProject()
  }

  function sortChange(order: ListOrder) {
    orderBy.value = order
    return showOtherRows(searchParams.value)
  }

  function currentSizeChange(size: number) {
    searchParams.value = { ...searchParams.value, page: 1, size }
    return fetchFileList()
  }

  function deleteCheckUpdateListPage() {
    const number = pageAfterRemoval(pager.value.page, page.rows.value)
    if (number !== pager.value.page) searchParams.value = { ...searchParams.value, page: number }
  }

  async function loadCreators() {
    const { data } = await getProjectUserNames()
    createUserNames.value = data.map(({ nickname }) => nickname)
  }

  watch(
    () => store.state.uploadFilesModule.isUploaded,
    // An empty list may have given way to the upload form, in which the user is about to choose documents.
    (isUploaded) => isUploaded && fetchFileList({ loading: page.total.value > 0 }),
  )
  // Whoever left in the middle of a start and is back by now has no form any more that would have the list loaded.
  onScopeDispose(EventBus.on('start-upload-files', () => fetchFileList({ loading: false })))
  watch(
    () => host.customizeParams,
    () => fetchFileList(),
    { deep: true },
  )

  if (isEdition('YARDO-PEM')) loadCreators().catch(console.error)
  fetchFileList({ onLoaded: expandRowKeys.value.length > 0 ? undefined : expandFirestRowBySearch })

  return reactive({
    ...page,
    searchParams,
    orderBy,
    feedbackWrongOnly,
    createUserNames,
    droppedSearches,
    pager,
    fetchFileList,
    searchProject,
    handleFeedbackFilterChange,
    filterByCreators,
    sortChange,
    currentPageChange: (number: number) => showOtherRows({ ...searchParams.value, page: number }),
    currentSizeChange,
    deleteCheckUpdateListPage,
  })
}

export type CompareList = ReturnType<typeof useCompareList>
