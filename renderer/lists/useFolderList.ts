import { onScopeDispose, watch } from 'vue'
import { polling } from '@/base/timing/polling'
import { hasDiffingFiles } from '@/session/api/comparePredicates'
import { fetchCompareList } from '@/session/api/compares'
import { DiffStatus } from '@/session/api/DiffStatus'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'
import { isUploadPending } from '@/store/modules/uploadQueue/isUploadPending'
import { readFormNumber } from '@/store/modules/uploadQueue/readFormNumber'
import { store } from '@/store/store'
import { type ReAnalysisMark, requestReAnalysis } from './actions/requestReAnalysis'
import { toServerSearch } from './buildListQuery'
import { injectListFunction, type ReAnalysisRequest } from './listFunctions'
import { pageAfterRemoval } from './Pager'
import type { SearchParams } from './searchQuery'
import { type LoadOptions, useListLoads } from './useListLoads'
import { useListRows } from './useListRows'
import { useSubListPaging } from './useSubListPaging'
import { withFolders } from './withFolders'

const CHECK_DELAY_MS = 5000

/** What the list page may do with the sub-list of an open folder. */
export interface SubList {
  getList(options?: LoadOptions): Promise<void>
  deleteCheckUpdateListPage(): void
  setReParsing(id: number, data: ReAnalysisRequest['data'], params?: ReAnalysisRequest['params']): Promise<void>
}

export type FindSubList = (folderId?: number) => SubList | undefined

export interface FolderListProps {
  id: number
  /** What the folder's own row shows: the names of its two sides. */
  name1?: string
  name2?: string
  searchParams?: SearchParams
  /** Above 0: the workflow task that the folder belongs to. */
  taskId?: number
  uploadFiles: readonly UploadQueueEntry[]
}

/** The server has no rows for these pairs yet. Their negative ids only tell them apart, and are never shown. */
function pendingUploadRows({ id, uploadFiles }: FolderListProps): CompareRecord[] {
  return uploadFiles
    .filter((entry) => isUploadPending(entry) && readFormNumber(entry.formData, 'parent') === id)
    .map(({ sources, progress, name1, name2 }, index) => ({
      id: -1 - index,
      type: 1,
      status: DiffStatus.AWAIT_UPLOAD,
      toUpload: true,
      sources,
      progress,
      name1,
      name2,
    }))
}

/** One page of the comparisons inside a folder, kept current while any of them is in progress. */
export function useFolderList(props: FolderListProps) {
  const reAnalysis = injectListFunction('reAnalysis')
  const { pager, orderBy, selection, ...paging } = useSubListPaging(props.id, () => load())

  const { rows, total, setPage, changeRow, patchRow } = useListRows()
  const { isLoading, failure, load, hasOpenStream } = useListLoads({
    selection,
    getQuery: () => ({
      parent: props.id,
      ...orderBy.value,
      ...toServerSearch(props.searchParams ?? {}),
      ...pager,
      ...((props.taskId ?? -1) > 0 && { task_id: props.taskId }),
    }),
    fetchPage: async (query) => (await fetchCompareList(query)).data,
    showPage({ items, total }) {
      const pending = pendingUploadRows(props)
      const pairs = items.map((row) => ({ ...row, re_parsing: false }))
      setPage(
        [...pairs, ...pending].map((row) => withFolders(row, props)),
        total + pending.length,
      )
    },
    showUpdate: (update) => changeRow(update.id, (row) => ({ ...row, ...withFolders(update, props) })),
  })

  // With streams this reopens one that has ended. Without them it is the poll.
  function catchUp() {
    if (isLoading.value || hasOpenStream() || !hasDiffingFiles(rows.value)) return
    return load({ loading: false, quiet: featurePerimeter.enableCompareListEventStream() })
  }

  const subList: SubList = {
    getList: load,
    deleteCheckUpdateListPage() {
      pager.page = pageAfterRemoval(pager.page, rows.value)
    },
    async setReParsing(id, data, params) {
      const markRow = (mark: ReAnalysisMark) => patchRow(id, mark)
      if (await requestReAnalysis(() => reAnalysis({ id, data, params }), markRow)) load()
    },
  }

  watch(
    () => store.state.uploadFilesModule.isUploaded,
    (isUploaded) => isUploaded && load(),
  )
  onScopeDispose(polling(catchUp, CHECK_DELAY_MS, { leading: false }))
  load()

  return { subList, rows, total, pager, orderBy, isLoading, failure, ...paging }
}
