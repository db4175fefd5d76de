import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from '../chromium/DevToolsSession'
import type { Schemes } from '../Schemes'
import { ChromiumCookies } from './ChromiumCookies'

type Paused = Protocol.Fetch.RequestPausedEvent

/**
 * Steps into the requests of all pages and their workers: answers those of the private schemes, and gives the session's
 * cookies to what the schemes' pages fetch from elsewhere. Chromium withholds them from another origin even with web
 * security off, and the viewers could not load their documents.
 */
export async function interceptRequests(browser: DevToolsSession, schemes: Schemes) {
  const cookies = new ChromiumCookies(browser)

  async function answer({ requestId, request }: Paused) {
    const response = await schemes.respond(request.url)
    await browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    })
  }

  async function passOn({ requestId, request }: Paused) {
    const cookie = schemes.owns(request.headers.Referer ?? '') && (await cookies.getCookieString(request.url))
    const headers = Object.entries({ ...request.headers, Cookie: cookie || '' }).map(([name, value]) => ({
      name,
      value,
    }))
    await browser.send('Fetch.continueRequest', { requestId, headers: cookie ? headers : undefined })
  }

  browser.on('Fetch.requestPaused', (paused) => {
    const handle = schemes.owns(paused.request.url) ? answer : passOn
    handle(paused)
      .catch(() => browser.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' }))
      // refused as well when the page no longer waits for it
      .catch(() => {})
  })
  await browser.send('Fetch.enable', {
    patterns: [
      ...schemes.urlPatterns.map((urlPattern) => ({ urlPattern })),
      { resourceType: 'XHR' },
      { resourceType: 'Fetch' },
    ],
  })
}
