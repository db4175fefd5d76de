import type { Client } from './types'

declare global {
  interface Window {
    /** Exists in the desktop client's own pages only: not in a browser, not in a foreign page. */
    Client?: Client
  }

  interface File {
    /** In the desktop client, where a file that the user chose lies on disk. Empty for a file made by the page. */
    readonly path?: string
  }
}
