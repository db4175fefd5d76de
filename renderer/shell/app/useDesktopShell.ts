import { onScopeDispose } from 'vue'
import { desktopClient } from '@/session/desktopClient'

/** Sends new windows to the system's browser, and lets the main process show this one. */
export function useDesktopShell(): void {
  const { open } = window
  window.open = (address) => {
    desktopClient().openLink(String(address))
    return null
  }
  onScopeDispose(() => {
    window.open = open
  })
  desktopClient().setAppReady()
}
