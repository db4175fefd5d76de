import type { Shell } from './Shell'

/** Keeps an address from the operating system until the page is ready. The client has no screen for one. */
export function handleOpenUrl(shell: Shell, address: string) {
  if (!shell.mainWindow) shell.appReadyTask = { openUrl: address }
}
