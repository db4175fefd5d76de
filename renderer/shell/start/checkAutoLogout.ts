import { EventBus } from '@/base/EventBus'
import { type Edition, edition } from '@/session/edition'
import { store } from '@/store/store'

const IDLE_TIME_MS: Partial<Record<Edition, number>> = { MUROV: 4 * 3600 * 1000 }

/** When somebody last clicked in any of the browser's windows, which share their local storage. */
const LAST_CLICK_KEY = 'TAVRELLE_LAST_CLICK'

/**
 * In editions that sign idle users out, raises "idle" when nobody has clicked for so long in any of the browser's
 * windows: each result has one of its own, and signing out ends the session of them all. The result ends it.
 */
export function checkAutoLogout(): () => void {
  const name = edition()
  const idleTime = (name && IDLE_TIME_MS[name]) ?? 0
  if (!idleTime) return () => {}

  let timer: ReturnType<typeof setTimeout> | undefined
  function wait(length: number) {
    clearTimeout(timer)
    timer = setTimeout(() => {
      // the click lies ahead when the clock was set back since
      const sinceClick = Math.abs(Date.now() - Number(localStorage.getItem(LAST_CLICK_KEY)))
      if (sinceClick < idleTime) wait(idleTime - sinceClick)
      else EventBus.emit('idle')
    }, length)
  }
  function restart() {
    wait(idleTime)
    localStorage.setItem(LAST_CLICK_KEY, String(Date.now()))
  }
  wait(idleTime)
  // whoever has only just signed in, or opened a window, isn't idle in the others
  const unwatch = store.watch(({ sessionCount }) => sessionCount, restart)
  // captured, so that a control that keeps its clicks to itself still counts
  window.addEventListener('click', restart, true)
  return () => {
    clearTimeout(timer)
    unwatch()
    window.removeEventListener('click', restart, true)
  }
}
