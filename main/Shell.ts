import type { BrowserWindow } from 'electron'
import type { AppUpdater } from 'electron-updater'
import type { RequestCarrier } from './request/RequestCarrier'

/** What the main process holds for as long as it lives. */
export interface Shell {
  /** The folder with the built `bridge` and `renderer`. */
  readonly dist: string
  /** Where the client's own pages come from: the private scheme, or the development server. */
  readonly ownOrigin: string
  /** The origins of the comparison server and of the web site, which serves the widgets. */
  readonly servers: readonly string[]
  /** The origin of the customer-service window's frame, which an outside provider serves. */
  readonly chatbotOrigin?: string
  /** In a development run, the address of the server that has the pages. Ends in "/". */
  readonly devServer?: string
  readonly isTestEnv: boolean
  readonly carrier: RequestCarrier
  loadingWindow?: BrowserWindow
  mainWindow?: BrowserWindow
  /** Only an installed client has one. */
  updater?: Promise<AppUpdater>
  /** The user has asked for the restart into an update. */
  isUpdating?: boolean
  /** An address that the operating system handed over before there was a window. */
  appReadyTask?: { openUrl: string }
}
