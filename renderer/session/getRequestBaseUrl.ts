import { below } from '@/base/address/below'
import { env } from '@/base/env'
import { getPathname } from '@/session/getPathname'
import { isDesktop } from '@/session/isDesktop'

/** The base address of the API, without a closing "/". */
export function getRequestBaseUrl(): string {
  return isDesktop() ? below(env('APP_CLIENT_SERVER'), 'api/v1') : `${getPathname()}api/v1`
}
