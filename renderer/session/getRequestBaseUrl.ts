import { env } from '@/base/env'
import { getPathname } from '@/session/getPathname'
import { isDesktop } from '@/session/isDesktop'

/** The base address of the API, without a closing "/". */
export function getRequestBaseUrl(): string {
  return `${isDesktop() ? (env('APP_CLIENT_SERVER') ?? '') : getPathname()}api/v1`
}
