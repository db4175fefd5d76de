import { union } from 'lodash-es'
import { computed, onScopeDispose, reactive, shallowReactive, toRef, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { pageAfterRemoval, readPager } from '@/lists/Pager'
import { ALL, fillSearchParamsFromURL } from '@/lists/search'
import type { SearchParams } from '@/lists/searchQuery'
import { useSearchAddress } from '@/lists/useSearchAddress'
import type { SimilarityProject } from '@/session/api/similarity'
import { store } from '@/store/store'
import { isProjectProcessiongStatus } from './repeatCheckStatus'
import { usePolledRows } from './usePolledRows'

const FIRST_PAGE = { page: 1, size: 10 }

export type ProjectList = ReturnType<typeof useProjectList>

export function findUpload(projectId: number) {
  return store.state.uploadFilesModule.needUploadFiles.findLast((entry) => entry.projectId === projectId)
}

function withUploadProgress(project: SimilarityProject): SimilarityProject {
  const upload = findUpload(project.id)
  return upload ? { ...project, uploadingProgress: upload.progress ?? 0 } : project
}

/** The search and the page of the project list, and the projects that they select. */
export function useProjectList() {
  const restored: SearchParams = { ...FIRST_PAGE }
  fillSearchParamsFromURL(restored)
  if (restored.status === ALL) delete restored.status
  const selection = shallowReactive({ searchParams: restored })
  const searchParams = toRef(selection, 'searchParams')
  const loadWithAddress = useSearchAddress(() => searchParams.value)

  const { rows, total, load, ...state } = usePolledRows(
    selection,
    () => store.dispatch('repeatCheckModule/getFileList', searchParams.value),
    isProjectProcessiongStatus,
  )

  /** In the store, so that the rows are open again after a visit to a result. */
  const expandRowKeys = computed({
    get: () => store.state.repeatCheckModule.expandRowKeys,
    set: (ids) => store.dispatch('repeatCheckModule/setExpandRowKeys', ids),
  })

  const pager = computed(() => ({ ...readPager(searchParams.value, FIRST_PAGE), total: total.value }))

  async function fetchFileList(change?: SearchParams): Promise<boolean> {
    if (change) searchParams.value = { ...searchParams.value, ...change }
    return loadWithAddress(load)
  }

  /** Somebody who searches for a number wants to see what is in the project. */
  async function loadAndUnfoldFound() {
    const isByNumber = 'cmp_id' in searchParams.value || 'id' in searchParams.value
    const found = (await fetchFileList()) && rows.value.at(0)
    if (found && isByNumber) expandRowKeys.value = union(expandRowKeys.value, [found.id])
  }

  function search(params: SearchParams) {
    expandRowKeys.value = []
    searchParams.value = { ...params, page: 1, size: pager.value.size }
    return loadAndUnfoldFound()
  }

  function pageChange(page: number) {
    expandRowKeys.value = []
    return fetchFileList({ page })
  }

  function reloadAfterRemoval() {
    const page = pageAfterRemoval(pager.value.page, rows.value)
    return fetchFileList(page === pager.value.page ? undefined : { page })
  }

  watch(
    () => store.state.uploadFilesModule.isUploaded,
    (isUploaded) => isUploaded && fetchFileList(),
  )
  // Whoever left in the middle of a start and is back by now has no dialog any more that would have the list loaded.
  onScopeDispose(EventBus.on('start-upload-files', () => load({ covered: false })))

  if (expandRowKeys.value.length > 0) fetchFileList()
  else loadAndUnfoldFound()

  return reactive({
    ...state,
    rows: computed(() => rows.value.map(withUploadProgress)),
    searchParams,
    expandRowKeys,
    pager,
    fetchFileList,
    search,
    pageChange,
    sizeChange: (size: number) => fetchFileList({ page: 1, size }),
    reloadAfterRemoval,
  })
}
