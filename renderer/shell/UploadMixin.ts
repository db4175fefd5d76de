import { onScopeDispose, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { showFailure } from '@/session/errors/showFailure'
import { store } from '@/store/store'

/** Works off the upload queue when a dialog asks for it, and keeps the page from unloading meanwhile. */
export function UploadMixin(): void {
  const hasUploads = () => store.state.uploadFilesModule.needUploadFiles.length > 0
  let isUploading = false

  async function startUploadFiles() {
    // a run that is under way takes up the entries that join the queue
    if (isUploading || !hasUploads()) return
    isUploading = true
    try {
      await store.dispatch('uploadFilesModule/uploadConcurrent')
    } catch (failure) {
      showFailure(failure)
      console.error(failure)
    } finally {
      store.dispatch('uploadFilesModule/clearUploadList')
      store.dispatch('uploadFilesModule/updateIsUploaded', true)
      isUploading = false
    }
  }
  onScopeDispose(EventBus.on('start-upload-files', startUploadFiles))

  watch(
    hasUploads,
    (isWaiting, _, onCleanup) => {
      if (!isWaiting) return
      window.addEventListener('beforeunload', checkUploadFileBeforeWindowClose, true)
      onCleanup(() => window.removeEventListener('beforeunload', checkUploadFileBeforeWindowClose, true))
    },
    { immediate: true, flush: 'sync' },
  )
}

function checkUploadFileBeforeWindowClose(event: BeforeUnloadEvent): void {
  event.preventDefault()
  event.returnValue = false
}
