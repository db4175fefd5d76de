import { type OnBeforeSendHeadersListenerDetails, session } from 'electron'
import { log } from './log'
import { needsSession } from './needsSession'
import type { Shell } from './Shell'

/** Steps into what the pages and their workers load by themselves: documents, their ranges, images. */
export function guardPageRequests(shell: Shell) {
  const { cookies, webRequest } = session.defaultSession

  // Web security is off. On Windows a request for file://host/… would hand that host the user's credentials.
  webRequest.onBeforeRequest(({ url }, decide) => decide({ cancel: url.startsWith('file:') }))

  /** To the browser engine our pages are another site than their server, so it withholds the session's cookies. */
  async function withSession(request: OnBeforeSendHeadersListenerDetails) {
    const { url, requestHeaders } = request
    if (!needsSession(request, shell)) return {}
    const pairs = (await cookies.get({ url })).map(({ name, value }) => `${name}=${value}`)
    return pairs.length > 0 ? { requestHeaders: { ...requestHeaders, Cookie: pairs.join('; ') } } : {}
  }

  webRequest.onBeforeSendHeaders((request, decide) => {
    withSession(request).then(decide, (error: unknown) => {
      log.error('a request goes without the session:', error)
      decide({})
    })
  })
}
