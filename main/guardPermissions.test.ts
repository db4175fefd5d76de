/*
 * Asks isGranted for a list of permissions on behalf of five frames and compares what comes
 * through. The frames are plain objects linked by `parent`, so no window is needed.
 */
import { expect, test, vi } from 'vitest'
import { isGranted } from './guardPermissions'

// guardPermissions imports `session` when it loads; isGranted doesn't use it, so an empty module
// will do.
vi.mock('electron', () => ({}))

const OWN = 'tavrelle://.'
const CHATBOT = 'https://bot.example'
const own = { url: `${OWN}/index`, origin: OWN, parent: null }
const chatbot = { url: `${CHATBOT}/chatbot/iframe/?id=1`, origin: CHATBOT, parent: own }
const signIn = { url: 'https://sign-in.example/', origin: 'https://sign-in.example', parent: null }
/**
 * Its address alone would pass as ours. Only the walk up its parents, in isOwnFrame, finds the
 * foreign one.
 */
const embedded = { url: `${OWN}/index?embedded`, origin: OWN, parent: chatbot }
const lookalike = { url: `${CHATBOT}.evil.example/`, origin: `${CHATBOT}.evil.example`, parent: own }

test.each([
  { name: 'our page', frame: own, granted: ['fullscreen', 'clipboard-sanitized-write', 'local-network-access'] },
  { name: "the chatbot's frame in our page", frame: chatbot, granted: ['fullscreen'] },
  { name: "a customer's sign-in page", frame: signIn, granted: [] },
  { name: 'our page in a foreign frame', frame: embedded, granted: [] },
  { name: 'a host that begins like the chatbot', frame: lookalike, granted: [] },
])('$name gets $granted', ({ frame, granted }) => {
  const asked = ['media', 'display-capture', 'clipboard-read', 'openExternal', 'fileSystem', 'unknown']
  const frames = [own, chatbot, signIn, embedded, lookalike]
  const client = { ownOrigin: OWN, chatbotOrigin: CHATBOT }
  const all = ['fullscreen', 'clipboard-sanitized-write', 'local-network-access', ...asked]
  // The filter keeps the order of `all`, so each row must list its `granted` in that order.
  expect(all.filter((permission) => isGranted(permission, { address: frame.url, frames }, client))).toEqual(granted)
})
