import { watch } from 'vue'
import { polling } from '@/base/timing/polling'
import { fetchAnnouncementsList, fetchUserInfo, fetchUserWorkOrdersUnread } from './api'
import { choosePopup, POPUP_RECORD_KEY } from './popupRecord'
import {
  currentAnnouncementId,
  currentModule,
  currentProductValue,
  popupAnnounce,
  unreadCount,
  userInfo,
} from './stores'

const UNREAD_POLL_MS = 15_000

/** What runs in the background of one sign-in: the user, the pop-up check and the poll of the unread count. */
export function useSignedInWork(isSignedIn: () => boolean): void {
  watch(
    isSignedIn,
    (signedIn, _before, onCleanup) => {
      if (!signedIn) return
      const lifetime = new AbortController()
      onCleanup(() => lifetime.abort())
      loginCrm(lifetime.signal)
    },
    { immediate: true },
  )
}

async function loginCrm(signal: AbortSignal) {
  const user = await fetchUserInfo().catch(console.error)
  if (signal.aborted) return
  if (user) userInfo.value = user
  getPopupAnnouncement(signal).catch(console.error)
  const stop = polling(async () => {
    const { count } = await fetchUserWorkOrdersUnread()
    if (!signal.aborted) unreadCount.value = count
  }, UNREAD_POLL_MS)
  signal.addEventListener('abort', stop)
}

async function getPopupAnnouncement(signal: AbortSignal) {
  const { items } = await fetchAnnouncementsList({ source: currentProductValue.value, is_enabled: true })
  if (signal.aborted || !userInfo.value) return
  const choice = choosePopup(items, userInfo.value, localStorage.getItem(POPUP_RECORD_KEY))
  if (!choice) return
  localStorage.setItem(POPUP_RECORD_KEY, choice.record)
  if (!choice.popup) return
  popupAnnounce.value = true
  currentAnnouncementId.value = choice.popup.id
  currentModule.value = 'announcement'
}
