import { isRecord } from '@/base/values/isRecord'
import { application } from './application'
import { receiveLoginInfo, resetHostLogin } from './hostLogin'
import { deliverParentAnswer, isFramed } from './parentPage'
import { readWorkspaceAddress } from './workspaceAddress'

declare global {
  interface Window {
    /** Called by the workbench with the page's initial parameters. */
    initialize?(params?: unknown): void
    /** Hooks that a page may install for the workbench's messages. */
    interactive?: { changeTheme?(theme: unknown): void; changeFontSize?(size: unknown): void }
    webReceiveMessage?(type: unknown, group: unknown, sender: unknown, message: unknown): void
  }
}

/** Opens the page to the workbench. Call it before the router touches the address; the result undoes it. */
export function installWorkbench(): () => void {
  readWorkspaceAddress()
  resetHostLogin()
  application.initializeParams('')
  window.initialize = (params) => {
    application.initializeParams(params ?? '')
    window.dispatchEvent(new Event(application.INITIAL_EVENT))
  }
  const listener = createParentListener()
  if (isFramed()) window.addEventListener('message', listener)

  return () => {
    window.removeEventListener('message', listener)
    window.initialize = undefined
  }
}

function createParentListener(): (event: MessageEvent<unknown>) => void {
  // The workbench relays messages between the pages of a group, beginning with the one after its first.
  let relayGroup: unknown
  let isReceiving = false

  function relay({ type, group, sender, message }: Record<string, unknown>, toEveryGroup: boolean) {
    if (isReceiving && (toEveryGroup || group === relayGroup)) window.webReceiveMessage?.(type, group, sender, message)
    isReceiving = true
  }

  return ({ source, data }) => {
    if (source !== window.parent || !isRecord(data)) return
    const { type, date } = data
    if (type === 'theme') window.interactive?.changeTheme?.(date)
    else if (type === 'fontsize') window.interactive?.changeFontSize?.(date)
    else if (type === 'setLoginInfo' && isRecord(date)) receiveLoginInfo(date)
    else if ((type === 'listen' || type === 'Homelisten') && isRecord(date)) relay(date, type === 'Homelisten')
    else if (type === 'setGroup') {
      relayGroup = date
      isReceiving = true
    } else deliverParentAnswer(type, date)
  }
}
