/*
 * Pins down which requests get the session, with plain objects in place of Electron's frames and
 * windows. Both ends count: who asks, and whether the address has exactly the server's origin.
 */
import { expect, test } from 'vitest'
import { needsSession } from './needsSession'

const ownOrigin = 'tavrelle://.'
const ours = { origin: ownOrigin, parent: null }
const foreign = { origin: 'https://example.com', parent: null }

// A row names only what differs from the usual case: without `shown` the main window holds our
// page, and without `url` the request goes to the server itself.
test.each([
  { name: 'our page', request: { frame: ours }, gets: true },
  { name: 'our worker that names its window', request: { webContents: { mainFrame: ours } }, gets: true },
  { name: 'our worker that names nothing', request: {}, gets: true },
  { name: 'a worker while the window shows a foreign page', request: {}, shown: foreign, gets: false },
  { name: "a foreign frame's worker", request: { initiatorOrigin: foreign.origin }, gets: false },
  { name: 'a foreign frame in our page', request: { frame: { ...foreign, parent: ours } }, gets: false },
  { name: 'our page in a foreign one', request: { frame: { ...ours, parent: foreign } }, gets: false },
  { name: 'another port of the server', request: { frame: ours, url: 'https://server.test:8443/' }, gets: false },
  { name: 'a host that begins like it', request: { frame: ours, url: 'https://server.test.example/' }, gets: false },
])('$name gets the session: $gets', ({ request, shown = ours, gets }) => {
  const client = { ownOrigin, servers: ['https://server.test'], mainWindow: { webContents: { mainFrame: shown } } }
  // `request` is spread last so that a row's own `url` replaces the default one.
  expect(needsSession({ url: 'https://server.test/api/v1/files/1', ...request }, client)).toBe(gets)
})
