import { below } from '@/base/address/below'
import { env } from '@/base/env'
import { isDesktop } from '../isDesktop'

/** The local host and the maker's test network. A build names its own test domain in `APP_TEST_HOST_PATTERN`. */
const TEST_HOST_PATTERN = String.raw`^(localhost|127\.0\.0\.1|100\.64\.0\.\d+)$`

/** Whether this is a test installation, which links to the test versions of the outside pages. */
export function isTestEnv(): boolean {
  if (env('APP_DIST_ENV') === 'Test') return true
  return !isDesktop() && new RegExp(env('APP_TEST_HOST_PATTERN') || TEST_HOST_PATTERN).test(location.hostname)
}

/** A product's section of the maker's help centre. */
export function helpCenterLink(product: string, isTest = isTestEnv()): string {
  return below(env(isTest ? 'APP_TEST_HELP_CENTER' : 'APP_HELP_CENTER'), `#/helpCenter/${product}`)
}

/** The addresses of pages outside the client. */
export const outsideLinks = {
  get CRM_HELP_LINK(): string {
    return helpCenterLink('Tavrelle')
  },
  get SAAS_API_DOCS_LINK(): string {
    return below(isDesktop() ? env('APP_CLIENT_SERVER') : location.pathname, 'api/v1/docs/saas')
  },
  get SAAS_API_REFRESH_TOKEN_LINK(): string {
    return `${this.SAAS_API_DOCS_LINK}#tag/saas-api/POST/api/v1/refresh-token`
  },
  get ENTERPRISE_CONVERSION_LINK(): string {
    return below(env(isTestEnv() ? 'APP_TEST_WEB_SERVICE' : 'APP_WEB_SERVICE'), 'enterprise/')
  },
  get INVOICE_NOTES_LINK(): string {
    return below(this.OFFICIAL_LINK, '#/invoicePrecautions')
  },
  get OFFICIAL_LINK(): string {
    return env('APP_CLIENT_OFFICIAL_WEBSITE') ?? ''
  },
}
