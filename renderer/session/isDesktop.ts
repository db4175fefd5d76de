import { env } from '@/base/env'

/** True in the desktop build, whose requests travel through the main process. */
export function isDesktop(): boolean {
  return env('APP_IS_DESKTOP') === 'true'
}
