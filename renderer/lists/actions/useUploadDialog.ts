/*
 * Leads every way into the upload form through one value, `opening`, which both makes the form
 * visible and carries what it was opened for. Creating a task opens the form directly or, in one
 * edition, after a question for the task's name that closeTaskName answers. Closing the form
 * empties `opening` again and tells the list only if something was uploaded.
 */
import { computed, reactive, shallowRef } from 'vue'
import { isEdition } from '@/session/edition'
import type { CheckedHistoryFile, CompareRecord } from '@/session/protocol/CompareRecord'
import type { ArchiveUpload, UploadItem } from '@/session/protocol/UploadQueueEntry'
import { store } from '@/store/store'
import type { UploadCompareInfo } from '@/upload/UploadCompareInfo'

/**
 * An empty object still counts as an opening: the form shows, bound to no comparison. Only
 * undefined means closed.
 */
interface Opening {
  compareInfo?: UploadCompareInfo
  useCheckedHistoryFile?: boolean
}

export function compareInfoOf({ id, type, is_compressed_folder }: CompareRecord): UploadCompareInfo {
  return { compareId: id, compareType: type, is_compressed_folder }
}

/** The list's ways into an upload form. `formProps` holds the inputs and listeners that every such form takes. */
export function useUploadDialog(onUploaded: () => void) {
  const opening = shallowRef<Opening>()
  const isAskingTaskName = shallowRef(false)

  function open(given: Opening) {
    opening.value = given
  }

  function createTaskAndUplaod() {
    if (isEdition('YARDO-PEM')) isAskingTaskName.value = true
    else open({})
  }

  // Called without a form, this just drops the question. With { taskName: 'A' } the upload form
  // follows, given compareName 'A' and no compareId.
  function closeTaskName(form?: { taskName: string }) {
    isAskingTaskName.value = false
    if (form) open({ compareInfo: { compareName: form.taskName } })
  }

  // Spreading an undefined `opening` adds nothing, so the props can be computed while the form is
  // closed.
  const formProps = computed(() => ({
    ...opening.value,
    compareCheckedFiles: store.state.projectListModule.compareCheckedFiles,
    onAddNeedUploadFiles: (uploads: UploadItem | UploadItem[]) =>
      store.dispatch('uploadFilesModule/addUploadFiles', uploads),
    onSetCompareCheckedFiles: (files: CheckedHistoryFile[]) =>
      store.dispatch('projectListModule/setCompareCheckedFiles', files),
    // A form closed without an outcome, or with isUploaded false, hides itself and leaves the list
    // alone.
    onClose(outcome?: { isUploaded: boolean }) {
      if (outcome?.isUploaded) onUploaded()
      opening.value = undefined
    },
  }))

  // reactive unwraps the refs inside, so users of the result read isVisible and formProps without
  // `.value`.
  return reactive({
    isVisible: computed(() => opening.value !== undefined),
    isAskingTaskName,
    formProps,
    addUploadZipFiles: (upload: ArchiveUpload) => store.dispatch('uploadFilesModule/addUploadZipFiles', upload),
    createTaskAndUplaod,
    closeTaskName,
    openForRow: (row: CompareRecord) => open({ compareInfo: compareInfoOf(row) }),
    openForCheckedFiles: () => open({ useCheckedHistoryFile: true }),
  })
}
