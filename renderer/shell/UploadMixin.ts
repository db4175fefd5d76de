import { onScopeDispose, watch } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { failureMessage } from '@/session/errors/failureMessage'
import { store } from '@/store/store'

/** Works off the upload queue when a dialog asks for it, and keeps the page from unloading meanwhile. */
export function UploadMixin(): void {
  const getQueue = () => store.state.uploadFilesModule.needUploadFiles
  const hasUploads = () => getQueue().length > 0
  let isUploading = false

  async function startUploadFiles() {
    // a run that is under way takes up the entries that join the queue
    if (isUploading || !hasUploads()) return
    isUploading = true
    // by the end of the run they may have signed out
    const userId = store.state.userInfo.id
    try {
      await store.dispatch('uploadFilesModule/uploadConcurrent')
    } catch (failure) {
      EventBus.emit('late-failure', { message: failureMessage(failure), userId })
      console.error(failure)
    } finally {
      store.dispatch('uploadFilesModule/clearUploadList')
      store.dispatch('uploadFilesModule/updateIsUploaded', true)
      isUploading = false
    }
  }
  onScopeDispose(EventBus.on('start-upload-files', startUploadFiles))

  // However the session has ended: what is still in the queue must not go out in the next one.
  watch(
    () => store.state.isLogin,
    (isLogin) => isLogin || store.dispatch('uploadFilesModule/cancelUploads', t('会话已过期，请重新登录')),
    { flush: 'sync' },
  )

  watch(
    hasUploads,
    (isWaiting, _, onCleanup) => {
      if (!isWaiting) return
      window.addEventListener('beforeunload', checkUploadFileBeforeWindowClose, true)
      onCleanup(() => window.removeEventListener('beforeunload', checkUploadFileBeforeWindowClose, true))
    },
    { immediate: true, flush: 'sync' },
  )

  function checkUploadFileBeforeWindowClose(event: BeforeUnloadEvent): void {
    // cancelled uploads need a moment to end, and must not keep a lost session's page from leaving for the sign-in
    if (getQueue().every(({ sources }) => sources.token.aborted)) return
    event.preventDefault()
    event.returnValue = false
  }
}
