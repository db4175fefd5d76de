import { onScopeDispose } from 'vue'
import { desktopClient } from '@/session/desktopClient'

/** The client has one window: its own screens open in that, anything else in the system's browser. */
function openAddress(address: string): void {
  const url = URL.parse(address, location.href)
  if (url?.origin === location.origin) location.assign(url)
  else desktopClient().openLink(address)
}

/** Takes over the opening of new windows, and lets the main process show this one. */
export function useDesktopShell(): void {
  const { open } = window
  window.open = (address) => {
    if (address) openAddress(String(address))
    return null
  }
  onScopeDispose(() => {
    window.open = open
  })
  desktopClient().setAppReady()
}
