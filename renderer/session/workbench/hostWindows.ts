import { callHost, callObject, initBind, isCefSharp } from './desktopHost'
import { isTessmoor } from './hostLogin'
import { isFramed, parentAnswer, postToParent } from './parentPage'

declare global {
  interface Window {
    /** What the page that opened this window handed to it. */
    openPageParams?: unknown
  }
}

const OPEN_SUCCESS = { code: '000', message: '菜单打开成功' }
const OPEN_FAIL = { code: '001', message: '菜单打开失败' }
const NOT_IN_CEF = { code: '002', message: '菜单无法在浏览器中打开' }

const TAB_DEFAULTS = {
  isORVIK2022System: true,
  isSwitchToNewPage: true,
  isAlwaysCreateNew: true,
  isOpenInCurrentTab: false,
  pageCode: '',
}

export async function closeWindow(flag?: boolean): Promise<unknown> {
  if (isCefSharp()) return callObject((await isTessmoor()) ? 'OrvikHelper' : 'Application', 'closeWindow', flag)
  if (isFramed()) return postToParent('closeWindow')
  if (!flag) return
  // Browsers let a script close only a window that a script opened.
  window.opener = null
  window.open('', '_self')
  window.close()
}

export async function openWindow(
  title: string,
  url: string,
  options: Partial<typeof TAB_DEFAULTS> & { params?: unknown } = {},
): Promise<unknown> {
  const { isORVIK2022System, params = null, ...tab } = { ...TAB_DEFAULTS, ...options }
  if (isCefSharp()) {
    const screenName = (await callObject<string | undefined>('Browser', 'getScreenName')) || ''
    const placement = [tab.isSwitchToNewPage, tab.isAlwaysCreateNew, tab.isOpenInCurrentTab]
    return callHost('openPage', screenName, title, url, isORVIK2022System, ...placement, tab.pageCode)
  }
  if (isFramed()) return postToParent('openWindow', '打开页签', { title, url, ...tab })
  const opened = window.open(url, title)
  if (opened) opened.openPageParams = params
}

export function getOpenPageParams(): unknown {
  if (isCefSharp()) return window.openPageParams
  return isFramed() ? postToParent('getOpenPageParams') : undefined
}

/** Whether a window can be opened on the second screen. */
export async function canPopupScreen(): Promise<boolean> {
  return isCefSharp() ? Boolean((await initBind('Application'))?.openSubPage) : isFramed()
}

export async function openSubWindow(
  title: string,
  url: string,
  { isOrvik2022Application = true, params = null }: { isOrvik2022Application?: boolean; params?: unknown } = {},
): Promise<unknown> {
  if (isCefSharp()) return callHost('openSubPage', title, url, isOrvik2022Application, params)
  return isFramed() ? postToParent('openSubWindow', '辅助屏状态', { title, url, params }) : undefined
}

export async function openMenu(
  screenName: string,
  menuCode: string,
  isSwitchToNewPage = true,
  isAlwaysCreateNew = true,
  isOpenInCurrentTab = false,
): Promise<unknown> {
  const menu = { screenName, menuCode, isSwitchToNewPage, isAlwaysCreateNew, isOpenInCurrentTab }
  if (isCefSharp()) {
    return callHost('openMenu', ...Object.values(menu)).then(
      () => OPEN_SUCCESS,
      () => OPEN_FAIL,
    )
  }
  if (!isFramed()) return NOT_IN_CEF
  postToParent('openMenu', '打开一个菜单', menu)
  return parentAnswer('isOpenMenu')
}

export async function openWorkbenchDialog(
  title: string,
  url: string,
  { detailInfo }: { detailInfo?: unknown } = {},
): Promise<unknown> {
  // Older hosts have no dialogs.
  if (isCefSharp()) return callHost('openWorkbenchDialog', title, url, detailInfo).catch(() => undefined)
  return isFramed() ? postToParent('openWorkbenchDialog', '打开工作台弹窗', { title, url, detailInfo }) : undefined
}

export function closeWsWebDialog(): void {
  postToParent('closeWsWebDialog', '', {})
}
