import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from './chromium/DevToolsSession'

type Handler = (request: Request) => Response | Promise<Response>

/**
 * Electron's `protocol`. Chromium cannot learn a scheme, so "name://./path" is "http://name.localhost/path" to it: a
 * secure context too, whose requests are answered here and never reach the network. The main process sees only the
 * first form, the pages only the second.
 */
export class Schemes {
  readonly #names: string[] = []
  readonly #handlers = new Map<string, Handler>()

  registerSchemesAsPrivileged(schemes: { scheme: string }[]) {
    this.#names.push(...schemes.map(({ scheme }) => scheme))
  }

  handle(scheme: string, handler: Handler) {
    this.#handlers.set(scheme, handler)
  }

  /** Rewrites an address, or one inside a process argument. */
  toChromium(text: string): string {
    return this.#names.reduce((result, name) => result.replace(`${name}://.`, `http://${name}.localhost`), text)
  }

  fromChromium(address: string): string {
    const name = this.#nameOf(address)
    return name ? address.replace(`http://${name}.localhost`, `${name}://.`) : address
  }

  /** Answers the schemes' requests of all pages and their workers. */
  async intercept(browser: DevToolsSession) {
    browser.on('Fetch.requestPaused', (paused) => {
      // refused only when the page no longer waits for it
      this.#answer(paused)
        .then((answer) => browser.send('Fetch.fulfillRequest', answer))
        .catch(() => {})
    })
    const patterns = this.#names.map((name) => ({ urlPattern: `http://${name}.localhost/*` }))
    await browser.send('Fetch.enable', { patterns })
  }

  #nameOf(address: string): string | undefined {
    return this.#names.find((name) => `${address}/`.startsWith(`http://${name}.localhost/`))
  }

  async #answer({
    requestId,
    request,
  }: Protocol.Fetch.RequestPausedEvent): Promise<Protocol.Fetch.FulfillRequestRequest> {
    const handler = this.#handlers.get(this.#nameOf(request.url) ?? '')
    if (!handler) return { requestId, responseCode: 404 }
    try {
      const response = await handler(new Request(this.fromChromium(request.url)))
      return {
        requestId,
        responseCode: response.status,
        responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
        body: Buffer.from(await response.arrayBuffer()).toString('base64'),
      }
    } catch (error) {
      console.error(error)
      return { requestId, responseCode: 500 }
    }
  }
}
