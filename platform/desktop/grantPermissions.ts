import type { Session } from 'electron'
import { app, protocol } from './runtime'

type Handler = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>

/** The permissions that can be granted, by Electron's names. Going full screen is none in Chromium. */
const GRANTABLE: Parameters<Handler>[1][] = [
  'clipboard-read',
  'clipboard-sanitized-write',
  'display-capture',
  'geolocation',
  'local-network',
  'local-network-access',
  'loopback-network',
  'notifications',
]

/**
 * Electron's `setPermissionCheckHandler`. Chromium cannot ask the main process: it is told beforehand what the pages of
 * the private schemes may do, and that others may do nothing.
 */
export function grantPermissions(handler: Handler) {
  const { browser } = app.chromium
  browser.send('Browser.grantPermissions', { permissions: [] }).catch(console.error)
  for (const scheme of protocol.origins()) {
    const origin = protocol.toChromium(scheme)
    for (const name of GRANTABLE.filter((name) => handler(null, name, scheme, { isMainFrame: true }))) {
      const permission = { name: name.replace('sanitized-write', 'write') }
      // refused by a Chromium that does not know the permission, and so asks for none
      browser.send('Browser.setPermission', { origin, permission, setting: 'granted' }).catch(() => {})
    }
  }
}
