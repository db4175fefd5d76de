import type { BridgeHttpRequest, BridgeHttpResponse, CancelToken } from './types'

/** The one-way channels from page to main process, each with its arguments. */
export interface Channels {
  'app-ready': []
  close: []
  minimize: []
  maximize: []
  unmaximize: []
  'set-login-window-size': []
  fullscreen: [isFullScreen: boolean]
  'open-link': [address: string]
  /** From the bridge script itself: where a file lies that the user has chosen. */
  'file-chosen': [path: string]
  'cancel-http-request': [token: CancelToken]
  'download-update': []
  'check-for-updates': []
  'quit-and-install': []
  'http-stream': [request: BridgeHttpRequest]
}

/** The answer on the invoked channel "http". A failure travels as a value: Electron would reword a thrown one. */
export type HttpOutcome = { response: BridgeHttpResponse } | { failure: string }

/** The process argument by which the main process tells the bridge script the origin of the client's own pages. */
export const OWN_ORIGIN_ARGUMENT = '--own-origin='
