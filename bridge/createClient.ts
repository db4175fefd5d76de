/*
 * Builds the object that the page calls from a port with two ways out: `send`, which gives nothing
 * back, and `invoke`, which waits for an answer. Because the port is an argument, nothing here
 * depends on Electron; installBridge hands in `ipcRenderer`.
 */
import type { Channels, HttpOutcome } from './channels'
import type { BridgeHttpRequest, Client } from './types'

export interface MainProcessPort {
  send<C extends keyof Channels>(channel: C, ...args: Channels[C]): void
  invoke(channel: 'http', request: BridgeHttpRequest): Promise<HttpOutcome>
}

export function createClient(main: MainProcessPort): Client {
  return {
    closeWindow: () => main.send('close'),
    minimizeWindow: () => main.send('minimize'),
    maximizeWindow: () => main.send('maximize'),
    unmaximizeWindow: () => main.send('unmaximize'),
    setWindowFullScreen: (isFullScreen) => main.send('fullscreen', isFullScreen),
    openLink: (url) => main.send('open-link', url),
    setLoginWindowSize: () => main.send('set-login-window-size'),
    async http(request) {
      const outcome = await main.invoke('http', request)
      // Rejects with the bare string, not with an Error, so whoever catches it finds no `message`
      // or `stack`.
      return 'failure' in outcome ? Promise.reject(outcome.failure) : outcome.response
    },
    httpStream: (request) => main.send('http-stream', request),
    cancelHttpRequest: (token) => main.send('cancel-http-request', token),
    setAppReady: () => main.send('app-ready'),
    checkForUpdates: () => main.send('check-for-updates'),
    downloadUpdate: () => main.send('download-update'),
    quitAndInstall: () => main.send('quit-and-install'),
  }
}
