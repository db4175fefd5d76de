import type { ShellMessage } from '@bridge/types'
import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { notification } from '@/base/notices/notification'
import { desktopClient, onShellMessage } from '@/session/desktopClient'
import { failureMessage } from '@/session/errors/failureMessage'
import { store } from '@/store/store'
import { fetchTavrelleChangelog } from './fetchTavrelleChangelog'
import type { ReleaseNotes } from './formateStrapiContent'

/** How far an update has come. */
export interface ClientUpdate {
  step: 'newVersion' | 'downloading' | 'downloadFinish'
  /** As the main process reported it; empty until then. */
  newVersion: string
  /** In percent. */
  progress: number
  transferred: string
  total: string
}

const NOT_BEGUN = { step: 'newVersion', progress: 0, transferred: '-', total: '-' } as const

/** Has the main process look for an update after each sign-in, and follows its download. */
export function useDesktopUpdater() {
  const update = reactive<ClientUpdate>({ ...NOT_BEGUN, newVersion: '' })
  const releaseNotes = ref<ReleaseNotes>({ version: '', html: '' })
  const isDialogVisible = ref(false)
  let isError = false

  async function initDesktopUpdater() {
    try {
      const content = await fetchTavrelleChangelog()
      if (content) releaseNotes.value = (await import('./formateStrapiContent')).formateStrapiContent(content)
    } catch (failure) {
      console.error('The release notes could not be fetched:', failureMessage(failure))
    }
    desktopClient().checkForUpdates()
  }

  function handleDesktopMessage(message: ShellMessage) {
    if (message.event === 'release-notes') {
      update.newVersion = message.data.version
    } else if (message.event === 'update-client-progress') {
      const { progress, transferred, total } = message.data
      Object.assign(update, { progress: Number(progress), transferred, total })
    } else if (message.event === 'update-client-downloaded') {
      Object.assign(update, { step: 'downloadFinish', progress: 100 })
    } else if (message.event === 'update-client-error') {
      notification.error(message.data.message)
      isError = true
      // an open dialog keeps its step while it fades out
      if (isDialogVisible.value) closeDialog()
      else recover()
    }
  }

  function openDialog() {
    isDialogVisible.value = true
  }

  function closeDialog() {
    isDialogVisible.value = false
  }

  function download() {
    update.step = 'downloading'
    desktopClient().downloadUpdate()
  }

  /** After a failure, offers the download anew. */
  function recover() {
    if (isError) Object.assign(update, NOT_BEGUN)
    isError = false
  }

  onScopeDispose(onShellMessage(handleDesktopMessage))
  watch(
    () => store.state.isLogin,
    (isLogin) => isLogin && initDesktopUpdater(),
    { immediate: true },
  )

  const hasNewVersion = computed(() => update.newVersion !== '')
  return reactive({ update, releaseNotes, hasNewVersion, isDialogVisible, openDialog, closeDialog, download, recover })
}
