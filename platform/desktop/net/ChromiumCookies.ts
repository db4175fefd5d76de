import { CookieJar, domainMatch, pathMatch } from 'tough-cookie'
import type { DevToolsSession } from '../chromium/DevToolsSession'
import type { CookieStore } from './ClientRequest'

const SAME_SITE = ['Strict', 'Lax', 'None'] as const

/** The session's cookies, which Chromium's profile keeps, each as its server set it. */
export class ChromiumCookies implements CookieStore {
  constructor(private readonly browser: DevToolsSession) {}

  /** Electron's `cookies.get`. */
  async get({ url: address }: { url: string }): Promise<{ name: string; value: string }[]> {
    const url = new URL(address)
    const { cookies } = await this.browser.send('Storage.getCookies', {})
    return cookies
      .filter(({ domain }) => (domain.startsWith('.') ? domainMatch(url.hostname, domain) : domain === url.hostname))
      .filter(({ path, secure }) => pathMatch(url.pathname, path) && (!secure || isSecure(url)))
      .sort((a, b) => b.path.length - a.path.length)
  }

  async getCookieString(url: string): Promise<string> {
    return (await this.get({ url })).map(({ name, value }) => `${name}=${value}`).join('; ')
  }

  async setCookie(header: string, address: string) {
    // the jar parses the header, fills in its defaults and refuses a cookie for another site
    const cookie = await new CookieJar().setCookie(header, address, { ignoreError: true })
    if (!cookie) return
    const expiry = cookie.expiryTime() ?? Number.POSITIVE_INFINITY
    const stored = {
      name: cookie.key,
      value: cookie.value,
      url: address,
      domain: cookie.hostOnly ? undefined : `.${cookie.domain}`,
      path: cookie.path ?? '/',
      httpOnly: cookie.httpOnly,
      expires: expiry === Number.POSITIVE_INFINITY ? undefined : Math.max(expiry / 1000, 1),
      secure: cookie.secure,
      sameSite: SAME_SITE.find((value) => value.toLowerCase() === cookie.sameSite),
    }
    // as in a browser, a cookie that is refused does not fail its request
    await this.browser.send('Storage.setCookies', { cookies: [stored] }).catch(console.warn)
  }
}

function isSecure({ protocol, hostname }: URL): boolean {
  return protocol === 'https:' || ['localhost', '127.0.0.1', '[::1]'].includes(hostname)
}
