import { onTestFinished, vi } from 'vitest'

/** For tests in Node: the page's address, until the running test ends. Leaving the page changes only its `href`. */
export function stubLocation(address: string) {
  const { href, origin, protocol, hostname, pathname, hash } = new URL(address)
  const location = { href, origin, protocol, hostname, pathname, hash }
  vi.stubGlobal('location', location)
  onTestFinished(() => void vi.unstubAllGlobals())
  return location
}
