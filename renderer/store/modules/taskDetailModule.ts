/*
 * Keeps one page of a task's comparisons in the store, along with the pager, the expanded rows and
 * the user's permission for that task. SET_TASK_ID has to be committed before the two loading
 * actions, because both read the id from the state. getFileList takes the server's rows, overlays
 * them with what the queue of uploadFilesModule knows about them, and stores rows and total in one
 * commit.
 */
import { fetchCompareList } from '@/session/api/compares'
import { getTaskPermission } from '@/session/api/tasks'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'
import type { Paged } from '@/session/request/types'
import { fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'
import { compareRowActions, type ExpandedRowsState, expandedRowsMutations } from './compareRowActions'
import { initPaginationInfo, setPaginationInfo } from './paginationCache'
import { readFormNumber } from './uploadQueue/readFormNumber'

/**
 * SET_PAGE_SIZE and INIT_PAGER must share this key, or what one stores is not found by the other.
 */
const PAGE_SIZE_KEY = 'taskList'

interface TaskDetailState extends ExpandedRowsState {
  pager: { page: number; size: number; total: number }
  projectList: CompareRecord[]
  taskId: number | null
  permission: string
}

const state = (): TaskDetailState => ({
  pager: { page: 1, size: 10, total: 0 },
  projectList: [],
  expandRowKeys: [],
  taskId: null,
  permission: 'nop',
})

const getters = {
  projectList: ({ projectList }: TaskDetailState) => projectList,
  pager: ({ pager }: TaskDetailState) => pager,
  expandRowKeys: ({ expandRowKeys }: TaskDetailState) => expandRowKeys,
  taskPermission: ({ permission }: TaskDetailState) => permission,
}

const set = fieldSetter<TaskDetailState>()

const mutations = {
  ...expandedRowsMutations,
  SET_PERMISSION: set('permission'),
  SET_TASK_ID: set('taskId'),
  SET_PROJECT_LIST(state: TaskDetailState, { items, total }: Paged<CompareRecord>) {
    state.projectList = items
    state.pager.total = total
  },
  SET_PAGE({ pager }: TaskDetailState, page: number) {
    pager.page = page
  },
  SET_PAGE_SIZE({ pager }: TaskDetailState, size: number) {
    pager.size = size
    setPaginationInfo(PAGE_SIZE_KEY, pager)
  },
  INIT_PAGER: ({ pager }: TaskDetailState) => initPaginationInfo(PAGE_SIZE_KEY, pager),
  // The mark lasts until the next getFileList, which sets it to false on the rows it loads. An id
  // that is not on the current page changes nothing.
  SET_RE_PARSING({ projectList }: TaskDetailState, id: number) {
    const row = projectList.find((each) => each.id === id)
    if (row) row.re_parsing = true
  },
}

type Context = ModuleContext<TaskDetailState, typeof mutations>

const actions = {
  ...compareRowActions,

  async getTaskPermission({ state, commit }: Context) {
    if (state.taskId === null) return
    const { data } = await getTaskPermission(state.taskId)
    commit('SET_PERMISSION', data.user_task_permission_name)
  },

  async getFileList({ state, commit, rootState }: Context, query?: CompareListQuery) {
    // The task id comes after the spread, so it wins over one in the query.
    const { data } = await fetchCompareList({ ...query, task_id: state.taskId ?? undefined })
    const queue = rootState.uploadFilesModule.needUploadFiles
    for (const row of data.items) {
      row.re_parsing = false
      // A form without the field gives undefined, which equals no row id; a parent of "8" matches
      // row 8.
      const upload = queue.find(({ formData }) => readFormNumber(formData, 'parent') === row.id)
      if (!upload) continue
      const { sources, progress, name1, name2 } = upload
      // The row gets the progress of this moment as a plain number, but shares the cancel source
      // with the queue entry.
      Object.assign(row, { toUpload: true, sources, progress, name1, name2 })
    }
    commit('SET_PROJECT_LIST', data)
  },
}

export const taskDetailModule = { namespaced: true, state, getters, mutations, actions }
