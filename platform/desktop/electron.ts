// What the main process gets for `import … from 'electron'` where Electron's binary is missing.
import type { NetRequestOptions } from '@main/request/NetRequest'
import { grantPermissions } from './grantPermissions'
import { ChromiumCookies } from './net/ChromiumCookies'
import { ClientRequest } from './net/ClientRequest'
import { openExternal } from './openExternal'
import { app, webRequest } from './runtime'
import { showMessageBox } from './showMessageBox'

export { BrowserWindow } from './BrowserWindow'
export { app, ipcMain, protocol } from './runtime'

export const dialog = { showMessageBox }
export const shell = { openExternal }
export const session = {
  defaultSession: {
    webRequest,
    setPermissionCheckHandler: grantPermissions,
    /** Never called: what is not granted beforehand is refused without a question. */
    setPermissionRequestHandler() {},
    cookies: { get: (filter: { url: string }) => new ChromiumCookies(app.chromium.browser).get(filter) },
  },
}
export const net = {
  request: (options: NetRequestOptions) => new ClientRequest(options, new ChromiumCookies(app.chromium.browser)),
}
