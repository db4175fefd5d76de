import { shell } from 'electron'
import { log } from './log'

/** Any other kind of address could start a program on the user's machine. */
const OPENED_OUTSIDE = ['http:', 'https:', 'mailto:']

/** Hands an address to the system's browser or mail program. */
export function openLink(address: string) {
  const url = URL.parse(address)
  if (!url || !OPENED_OUTSIDE.includes(url.protocol)) {
    // the scheme only: the rest may hold a token
    log.warn('open-link: dropped an address of kind', url?.protocol ?? 'unknown')
    return
  }
  shell.openExternal(url.href).catch((error: unknown) => log.error('open-link:', error))
}
