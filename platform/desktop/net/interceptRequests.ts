import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from '../chromium/DevToolsSession'
import type { Schemes } from '../Schemes'
import { WebContents } from '../WebContents'
import type { WebRequest } from './WebRequest'

type Paused = Protocol.Fetch.RequestPausedEvent

/**
 * Steps into the requests of all pages and their workers: answers those of the private schemes, and lets the main
 * process decide on the others. It adds nothing of its own, or the client would work here and not on Electron.
 */
export async function interceptRequests(browser: DevToolsSession, schemes: Schemes, webRequest: WebRequest) {
  async function answer({ requestId, request }: Paused) {
    const response = await schemes.respond(request.url)
    await browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    })
  }

  async function passOn({ requestId, request, frameId }: Paused) {
    const details = { url: request.url, frame: WebContents.findFrame(frameId), requestHeaders: request.headers }
    const { cancel, requestHeaders } = await webRequest.ask(details)
    if (cancel) return browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
    const headers = requestHeaders && Object.entries(requestHeaders).map(([name, value]) => ({ name, value }))
    await browser.send('Fetch.continueRequest', { requestId, headers })
  }

  browser.on('Fetch.requestPaused', (paused) => {
    const handle = schemes.owns(paused.request.url) ? answer : passOn
    handle(paused)
      .catch(() => browser.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' }))
      // refused as well when the page no longer waits for it
      .catch(() => {})
  })
  await browser.send('Fetch.enable', {})
}
