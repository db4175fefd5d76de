import { callHost, isCefSharp } from './desktopHost'
import { getCurrentUserToken, getLoginInfo, isTessmoor, showLogin } from './hostLogin'
import * as hostWindows from './hostWindows'
import { isFramed, parentAnswer, postToParent } from './parentPage'
import { isAggregation, isWorkspacePage, isWorkspaceWeb } from './workspaceAddress'

let initialParams: unknown = ''

/** A service that only the desktop host has. */
function hostService(method: string, fallback?: unknown) {
  return async (...parameters: unknown[]) => (isCefSharp() ? callHost(method, ...parameters) : fallback)
}

/** A question that the desktop host answers. A parent page is told of it, but its reply is not read. */
function hostQuestion(method: string, fallback: unknown) {
  return async () => {
    if (isCefSharp()) return callHost(method)
    return isFramed() ? postToParent(method) : fallback
  }
}

/** The services of ZOLTRA's workbench, be it a desktop application or a parent page. Outside both they fall back. */
export const application = {
  INITIAL_EVENT: 'INITIAL_EVENT',
  isCefSharp,
  isTessmoor,
  isWorkspaceWeb,
  isAggregation,

  getLoginInfo,
  getCurrentUserToken,
  showLogin,

  ...hostWindows,
  openMiniApp: hostService('openMiniApp'),
  openWinMerge: hostService('openWinMerge', ''),
  openFolder: hostService('openFolder', false),

  getWorkspaceStatus: hostQuestion('getWorkspaceStatus', ''),
  getIPAddress: hostQuestion('getIPAddress', ''),
  getMacAddress: hostQuestion('getMacAddress', ''),
  getOSName: hostService('getOSName', ''),
  getOSUserName: hostQuestion('getOSUserName', ''),
  getOSVersion: hostQuestion('getOSVersion', ''),
  getDpiScale: hostQuestion('getDpiScale', 1),

  initializeParams(params: unknown): void {
    initialParams = params
  },

  async getInitialData(): Promise<unknown> {
    return isCefSharp() || isFramed() ? initialParams : undefined
  },

  async getRouterQuery(): Promise<unknown> {
    postToParent('getRouteQuery', '获取当前路由参数')
    return isWorkspacePage() ? parentAnswer('getRouteQueryApi') : {}
  },
}
