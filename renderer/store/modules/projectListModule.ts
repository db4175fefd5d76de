/*
 * Provides the list of past comparisons, with the files a user has picked from it, and the data
 * for pairing the files of two archives. Rows are fetched anew for each query and returned to the
 * caller, not kept in the state. What is kept are the picks, and `getFileList` puts them back on
 * the rows as pick marks before handing them over.
 */
import { t } from '@/base/i18n'
import { setUploadingCompareInfo } from '@/session/api/compareStatus'
import { fetchCompareList, submitMatchCompare } from '@/session/api/compares'
import type {
  ArchiveFile,
  ArchiveFolder,
  CheckedHistoryFile,
  CompareListQuery,
  CompareRecord,
} from '@/session/protocol/CompareRecord'
import type { Id } from '@/session/request/types'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'
import { compareRowActions, type ExpandedRowsState, expandedRowsMutations } from './compareRowActions'

interface ProjectListState extends ExpandedRowsState {
  compareCheckedFiles: CheckedHistoryFile[]
}

/** What the pairing dialog of an archive comparison needs. */
export interface FolderMatchData {
  matchFilesList: Pick<ArchiveFolder, 'matches'>
  /** Left, then right. */
  uploadFilesList: { folder: string; fileNameList: string[]; fileDetailList: ArchiveFile[] }[]
}

const state = (): ProjectListState => ({ expandRowKeys: [], compareCheckedFiles: [] })

const mutations = {
  ...expandedRowsMutations,
  SET_COMPARE_CHECKED_FILES: fieldSetter<ProjectListState>()('compareCheckedFiles'),
}

type Context = ModuleContext<ProjectListState, typeof mutations>

/** Sets the row's two pick marks. A file that stands on both sides is marked on the left. */
export function markCheckedFiles(row: CompareRecord, checkedFiles: readonly CheckedHistoryFile[]): void {
  // A pick counts only for the row it was made in, so the same file in another comparison stays
  // unmarked.
  const fileIds = checkedFiles.filter(({ id }) => id === row.id).map(({ fileId }) => fileId)
  row.file1_check = fileIds.some((fileId) => fileId === row.file1)
  // With file 7 on both sides and picked, `file1_check` is true and this stays false, so one pick
  // never shows as two.
  row.file2_check = fileIds.some((fileId) => fileId !== row.file1 && fileId === row.file2)
}

const actions = {
  ...compareRowActions,

  async getFileList({ state, rootState }: Context, query: CompareListQuery) {
    const { data } = await fetchCompareList(query)
    // The rows are changed in place before they are returned. The picks are read after the answer
    // has arrived, so one made during the request is included.
    for (const row of data.items) {
      row.re_parsing = false
      markCheckedFiles(row, state.compareCheckedFiles)
      setUploadingCompareInfo(row, rootState.uploadFilesModule.needUploadFiles)
    }
    return data
  },

  // Stores the picks only. Rows already handed out keep their old marks until `markCheckedFiles`
  // runs on them or the list is fetched again.
  setCompareCheckedFiles: ({ commit }: Context, files: CheckedHistoryFile[]) =>
    commit('SET_COMPARE_CHECKED_FILES', files),

  async getMatchedFilesData(_: Context, id: Id): Promise<FolderMatchData> {
    const { data } = await fetchCompareList({ cmp_id: id, compressed_folder: true })
    // An empty list and a record without an archive folder both end in the translated error below.
    const folder = data.items.at(0)?.compressed_folder?.folder
    if (!folder) throw new Error(t('未找到待匹配的文件'))
    return {
      matchFilesList: { matches: folder.matches },
      uploadFilesList: [folder.file1, folder.file2].map(({ name, files }) => ({
        folder: name,
        fileNameList: files.map((file) => file.name),
        fileDetailList: files,
      })),
    }
  },

  submitMatchCompare: (_: Context, { id, data }: { id: Id; data: Parameters<typeof submitMatchCompare>[1] }) =>
    submitMatchCompare(id, data),
}

export const projectListModule = { namespaced: true, state, getters: fieldGetters(state), mutations, actions }
