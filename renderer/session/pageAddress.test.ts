/*
 * Pins the addresses that the client derives from the page's location and the build settings:
 * share key, API base, home page, test-installation check and help links. The cases replace the
 * location, and the settings where they matter, before they ask, because both are read at the call
 * and not at import.
 */
import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { isTestEnv, outsideLinks } from './api/outsideLinks'
import { checkShareLink } from './checkShareLink'
import { getRequestBaseUrl } from './getRequestBaseUrl'
import { goHomePage } from './goHomePage'

// In the first row `getPathname` swaps "/s/Ab_1" for "/tavrelle/" and "api/v1" is appended; in the
// third only "/s/k" goes, which keeps "/service/". A key behind "#" leaves the pathname as it is.
test.each([
  ['SAMBRO', '/s/Ab_1', 'Ab_1', '/tavrelle/api/v1'],
  ['KOSMAR', '/tavrelle/s/k', 'k', '/tavrelle/api/v1'],
  ['KOSMAR', '/service/s/k', 'k', '/service/api/v1'],
  ['KOSMAR', '/service/#/diffResultShare?shareKey=k&a=1', 'k', '/service/api/v1'],
  ['SAMBRO', '/tavrelle/#/pdfDiffResult?shareKey=k', 'k', '/tavrelle/api/v1'],
  ['SAMBRO', '/tavrelle/#/pdfDiffResult?a=1&shareKey=k', '', '/tavrelle/api/v1'],
  ['SAMBRO', '/s/a-b', '', '/s/a-bapi/v1'],
])('%s at %s: share key "%s", API at %s', (edition, address, shareKey, api) => {
  setBuildSettings({ APP_DIST: edition })
  stubLocation(`https://app.test${address}`)
  expect(checkShareLink()).toEqual({ isShareLink: shareKey !== '', shareKey })
  expect(getRequestBaseUrl()).toBe(api)
})

test.each([
  ['/x/tavrelle/s/key', 'https://app.test/x/tavrelle/'],
  ['/s/key', 'https://app.test'],
])('the home page of %s is %s', (path, home) => {
  // The stub is kept because `goHomePage` returns nothing and answers by assigning its `href`.
  const location = stubLocation(`https://app.test${path}`)
  goHomePage()
  expect(location.href).toBe(home)
})

test.each([
  ['http://localhost:8417/', true],
  ['http://100.64.0.7/', true],
  // a customer's own server
  ['http://192.168.1.20/', false],
])('%s is a test installation: %s', (address, isTest) => {
  stubLocation(address)
  expect(isTestEnv()).toBe(isTest)
})

test('outside links follow the host and the build', () => {
  setBuildSettings({ APP_HELP_CENTER: 'https://help.test/', APP_TEST_HELP_CENTER: 'https://try.test' })
  stubLocation('https://app.test/tavrelle')
  expect(outsideLinks.CRM_HELP_LINK).toBe('https://help.test/#/helpCenter/Tavrelle')
  expect(outsideLinks.SAAS_API_DOCS_LINK).toBe('/tavrelle/api/v1/docs/saas')

  // The same object answers anew after the page moves, so a link must not be worked out once at
  // import.
  stubLocation('http://localhost/')
  expect(outsideLinks.CRM_HELP_LINK).toBe('https://try.test/#/helpCenter/Tavrelle')
})

// Either spelling of the server, with or without the closing "/", must give exactly one slash
// before "api/v1".
test.each(['https://app.test/tavrelle/', 'https://app.test/tavrelle'])('a desktop client of %s', (server) => {
  stubLocation('http://localhost/')
  setBuildSettings({ APP_IS_DESKTOP: 'true', APP_CLIENT_SERVER: server })
  expect(isTestEnv()).toBe(false)
  expect(getRequestBaseUrl()).toBe('https://app.test/tavrelle/api/v1')
  expect(outsideLinks.SAAS_API_DOCS_LINK).toBe('https://app.test/tavrelle/api/v1/docs/saas')
})
