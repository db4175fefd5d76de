import { watch } from 'vue'
import { keepTrying } from '@/base/timing/keepTrying'
import { polling } from '@/base/timing/polling'
import { fetchAnnouncementsList, fetchUserInfo, fetchUserWorkOrdersUnread } from './api'
import { choosePopup, POPUP_RECORD_KEY } from './popupRecord'
import { currentAnnouncementId, currentModule, currentProductValue, popupAnnounce, unreadCount } from './stores'

const UNREAD_POLL_MS = 15_000
/** From one look for an open dialog to the next. */
const DIALOG_CHECK_MS = 1000

/** What runs in the background of one sign-in: the pop-up check and the poll of the unread count. */
export function useSignedInWork(isSignedIn: () => boolean): void {
  watch(
    isSignedIn,
    (signedIn, _before, onCleanup) => {
      if (!signedIn) return
      const lifetime = new AbortController()
      const { signal } = lifetime
      onCleanup(() => lifetime.abort())

      keepTrying(() => getPopupAnnouncement(signal), signal)
      const stop = polling(async () => {
        const { count } = await fetchUserWorkOrdersUnread()
        if (!signal.aborted) unreadCount.value = count
      }, UNREAD_POLL_MS)
      signal.addEventListener('abort', stop)
    },
    { immediate: true },
  )
}

async function getPopupAnnouncement(signal: AbortSignal) {
  const user = await fetchUserInfo()
  const { items } = await fetchAnnouncementsList({ source: currentProductValue.value, is_enabled: true })
  await dialogsClosed(signal)
  if (signal.aborted) return
  const choice = choosePopup(items, user, localStorage.getItem(POPUP_RECORD_KEY))
  if (!choice) return
  localStorage.setItem(POPUP_RECORD_KEY, choice.record)
  if (!choice.popup) return
  popupAnnounce.value = true
  currentAnnouncementId.value = choice.popup.id
  currentModule.value = 'announcement'
}

/** What pops up takes the focus, and the place of the widget's own window: the user may be writing there. */
async function dialogsClosed(signal: AbortSignal) {
  const isAnyOpen = () =>
    [...document.querySelectorAll('[aria-modal="true"]')].some((dialog) => dialog.checkVisibility())
  while (!signal.aborted && isAnyOpen()) await new Promise((resolve) => setTimeout(resolve, DIALOG_CHECK_MS))
}
