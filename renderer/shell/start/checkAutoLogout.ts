import { EventBus } from '@/base/EventBus'
import { type Edition, edition } from '@/session/edition'

const IDLE_TIME_MS: Partial<Record<Edition, number>> = { MUROV: 4 * 3600 * 1000 }

/** In editions that sign idle users out, raises "idle" when nobody has clicked for so long. The result ends it. */
export function checkAutoLogout(): () => void {
  const name = edition()
  const idleTime = name && IDLE_TIME_MS[name]
  if (!idleTime) return () => {}

  let timer: ReturnType<typeof setTimeout> | undefined
  function restart() {
    clearTimeout(timer)
    timer = setTimeout(() => EventBus.emit('idle'), idleTime)
  }
  restart()
  // captured, so that a control that keeps its clicks to itself still counts
  window.addEventListener('click', restart, true)
  return () => {
    clearTimeout(timer)
    window.removeEventListener('click', restart, true)
  }
}
