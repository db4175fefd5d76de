/*
 * Serves the list of one-to-many projects: it fetches the rows, puts pending uploads in front of
 * them and passes deletions and redos on to the server. The state holds just the expanded rows.
 * The list itself is returned to the caller and not stored, so a deletion here removes no row from
 * a list fetched earlier.
 */
import { UPLOAD_TYPE } from '@/session/api/codes'
import { deleteOtmProject, fetchOtmCompareList, redoOtmProject } from '@/session/api/oneToMany'
import type { Id, Query } from '@/session/request/types'
import { fieldGetters } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'
import { compareRowActions, type ExpandedRowsState, expandedRowsMutations } from './compareRowActions'
import { isUploadPending } from './uploadQueue/isUploadPending'

type Context = ModuleContext<ExpandedRowsState, typeof expandedRowsMutations>

const state = (): ExpandedRowsState => ({ expandRowKeys: [] })

const actions = {
  ...compareRowActions,

  /** The uploads that are still under way stand before the server's rows, without counting in the total. */
  async getFileList({ rootState }: Context, params?: Query) {
    const { data } = await fetchOtmCompareList(params)
    // `re_parsing` starts as false on the row and on each of its comparisons. A row without
    // `compares` keeps it undefined.
    const rows = data.items.map((row) => ({
      ...row,
      re_parsing: false,
      is_only_main_file: row.data?.one_to_many?.is_only_main_file,
      compares: row.compares?.map((compare) => ({ ...compare, re_parsing: false })),
    }))
    // The entry's `formData` and `id` are left out, so an upload row is recognised by `toUpload`
    // and has no id to delete or redo by.
    const uploads = rootState.uploadFilesModule.needUploadFiles
      .filter((entry) => entry.type === UPLOAD_TYPE.OTM_UPLOAD && isUploadPending(entry))
      .map(({ formData: _form, id: _id, ...shown }) => ({ ...shown, toUpload: true }))
    // Two uploads before ten rows give twelve items, so a page can be longer than the size asked
    // for.
    return { ...data, items: [...uploads, ...rows] }
  },

  removeCompareItem: (_: Context, id: Id) => deleteOtmProject(id),
  redoOtmProject: (_: Context, id: Id) => redoOtmProject(id),
}

export const multiProjectListModule = {
  namespaced: true,
  state,
  getters: fieldGetters(state),
  mutations: expandedRowsMutations,
  actions,
}
