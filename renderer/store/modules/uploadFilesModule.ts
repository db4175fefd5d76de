import { UPLOAD_TYPE } from '@/session/api/codes'
import type { ArchiveUpload, UploadItem, UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'
import { checkUser } from './checkUser'
import { createUploadEntry } from './uploadQueue/createUploadEntry'
import { isUploadPending } from './uploadQueue/isUploadPending'
import { readFormNumber } from './uploadQueue/readFormNumber'
import { runUploadQueue } from './uploadQueue/runUploadQueue'

export interface UploadFilesState {
  /** In the order added. Entries stay until the list is cleared after their run. */
  needUploadFiles: UploadQueueEntry[]
  /** False during a run. */
  isUploaded: boolean
}

const state = (): UploadFilesState => ({ needUploadFiles: [], isUploaded: true })

// Entries are appended to the list itself, never to a copy: a run in progress reads on in that list.
const mutations = {
  ADD_UPLOAD_FILES({ needUploadFiles }: UploadFilesState, items: UploadItem | UploadItem[]) {
    needUploadFiles.push(...[items].flat().map(createUploadEntry))
  },
  ADD_UPLOAD_ZIP_FILES({ needUploadFiles }: UploadFilesState, { folder_id, file }: ArchiveUpload) {
    needUploadFiles.push(createUploadEntry({ type: UPLOAD_TYPE.COMPARE_ZIP, formData: file, compareId: folder_id }))
  },
  SET_UPLOAD_PROGRESS(_: UploadFilesState, { entry, percent }: { entry: UploadQueueEntry; percent: number }) {
    entry.progress = percent
  },
  CLEAR_UPLOAD_LIST(state: UploadFilesState) {
    state.needUploadFiles = []
  },
  UPDATE_IS_UPLOADED: fieldSetter<UploadFilesState>()('isUploaded'),
}

type Context = ModuleContext<UploadFilesState, typeof mutations>

function getOwnerId({ type, formData, compareId }: UploadQueueEntry): number | undefined {
  if (type === UPLOAD_TYPE.OTM_UPLOAD) return undefined
  return type === UPLOAD_TYPE.SIMILARITY ? readFormNumber(formData, 'project_id') : compareId
}

const actions = {
  addUploadFiles: ({ commit }: Context, items: UploadItem | UploadItem[]) => commit('ADD_UPLOAD_FILES', items),
  addUploadZipFiles: ({ commit }: Context, upload: ArchiveUpload) => commit('ADD_UPLOAD_ZIP_FILES', upload),
  clearUploadList: ({ commit }: Context) => commit('CLEAR_UPLOAD_LIST'),
  updateIsUploaded: ({ commit }: Context, isUploaded: boolean) => commit('UPDATE_IS_UPLOADED', isUploaded),

  uploadConcurrent({ state, commit, rootState }: Context) {
    commit('UPDATE_IS_UPLOADED', false)
    const { userInfo, csrfToken } = rootState
    return runUploadQueue(state.needUploadFiles, {
      onProgress: (entry, percent) => commit('SET_UPLOAD_PROGRESS', { entry, percent }),
      // a session's token is refused in any other
      checkUser: csrfToken ? undefined : () => checkUser(userInfo.id),
    })
  },

  /** Ends what is on its way and keeps the rest from starting. With a reason it counts as failed, else as given up. */
  cancelUploads({ state }: Context, reason?: string) {
    for (const { sources } of state.needUploadFiles) sources.cancel(reason)
  },

  /** The comparisons and repeat-check projects that still wait for bytes, each once. */
  getUploadIds({ state }: Context): number[] {
    const ids = state.needUploadFiles.filter(isUploadPending).map(getOwnerId)
    return [...new Set(ids)].filter((id) => id !== undefined)
  },
}

export const uploadFilesModule = { namespaced: true, state, getters: fieldGetters(state), mutations, actions }
