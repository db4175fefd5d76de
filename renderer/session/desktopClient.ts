import type { Client, ShellMessage } from '@bridge/types'

/** The bridge to the main process. Only the desktop build may ask. */
export function desktopClient(): Client {
  if (!window.Client) throw new Error('The desktop bridge is missing from this page')
  return window.Client
}

/** Hears the main process's events until the returned function is called. */
export function onShellMessage(handle: (message: ShellMessage) => void): () => void {
  const listener = (event: MessageEvent<ShellMessage | null>) => {
    // The bridge posts to its own page; a frame inside the page must not speak in its name.
    if (event.source === window && event.data?.event) handle(event.data)
  }
  window.addEventListener('message', listener)
  return () => window.removeEventListener('message', listener)
}
