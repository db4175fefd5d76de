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

  origins(): string[] {
    return this.#names.map((name) => `${name}://.`)
  }

  /** Rewrites an address, or one inside a process argument. */
  toChromium(text: string): string {
    return this.#names.reduce((result, name) => result.replace(`${name}://.`, `http://${name}.localhost`), text)
  }

  fromChromium(address: string): string {
    const name = this.#nameOf(address)
    return name ? address.replace(`http://${name}.localhost`, `${name}://.`) : address
  }

  owns(address: string): boolean {
    return this.#nameOf(address) !== undefined
  }

  async respond(address: string): Promise<Response> {
    const handler = this.#handlers.get(this.#nameOf(address) ?? '')
    return handler?.(new Request(this.fromChromium(address))) ?? new Response(null, { status: 404 })
  }

  #nameOf(address: string): string | undefined {
    return this.#names.find((name) => `${address}/`.startsWith(`http://${name}.localhost/`))
  }
}
