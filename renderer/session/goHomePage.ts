import { env } from '@/base/env'
import { isDesktop } from '@/session/isDesktop'

/** Leaves a shared result for the service's home address. */
export function goHomePage(): void {
  if (isDesktop()) {
    location.href = env('APP_CLIENT_SERVER') ?? '/'
    return
  }
  const { origin, pathname } = location
  location.href = origin + (pathname.includes('tavrelle') ? pathname.replace(/(tavrelle\/).*/, '$1') : '')
}
