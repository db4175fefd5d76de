import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createNodeCarrier } from '@tests/harness/createNodeClient'
import { serveHttp } from '@tests/harness/serveHttp'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test, vi } from 'vitest'
import { registerChannels } from './registerChannels'

const { channels, exit } = vi.hoisted(() => ({
  channels: new Map<string, (event: object, argument?: unknown) => unknown>(),
  exit: vi.fn(),
}))
vi.mock('electron', () => ({
  app: { exit },
  ipcMain: { on: channels.set.bind(channels), handle: channels.set.bind(channels) },
}))
vi.mock('./log', () => ({ log: { warn() {} } }))

const OWN = 'tavrelle://.'
const FOREIGN = 'https://example.com'

// The bridge script keeps itself from foreign pages; this is the second lock, for a page that got past it.
test.each([
  { name: 'our page', senderFrame: { origin: OWN }, heard: true },
  { name: 'our page in a frame of ours', senderFrame: { origin: OWN, parent: { origin: OWN } }, heard: true },
  { name: 'a foreign page', senderFrame: { origin: FOREIGN }, heard: false },
  { name: 'a host that begins like ours', senderFrame: { origin: `${OWN}example` }, heard: false },
  { name: 'a foreign frame in our page', senderFrame: { origin: FOREIGN, parent: { origin: OWN } }, heard: false },
  {
    name: 'our page deep in a foreign one',
    senderFrame: { origin: OWN, parent: { origin: OWN, parent: { origin: FOREIGN } } },
    heard: false,
  },
  { name: 'a frame that has gone', senderFrame: null, heard: false },
])('$name is heard: $heard', async ({ senderFrame, heard }) => {
  exit.mockClear()
  let requests = 0
  const url = await serveHttp((_, response) => response.end(String(++requests)))
  registerChannels({ dist: '', ownOrigin: OWN, servers: [], isTestEnv: false, carrier: createNodeCarrier() })

  channels.get('close')?.({ senderFrame })
  await channels.get('http')?.({ senderFrame }, { method: 'GET', url })
  expect([exit.mock.calls.length, requests]).toEqual(heard ? [1, 1] : [0, 0])
})

test('a form takes along only the files whose places the bridge script has told', async () => {
  const received: string[] = []
  const url = await serveHttp(async (request, response) => {
    received.push((await request.toArray()).join(''))
    response.end()
  })
  const folder = temporaryFolder()
  const event = { senderFrame: { origin: OWN } }
  const send = (name: string) => {
    const path = join(folder, name)
    writeFileSync(path, name)
    return channels.get('http')?.(event, {
      method: 'POST',
      url,
      isFormData: true,
      data: [{ key: 'f', isFile: true, path }],
    })
  }
  registerChannels({ dist: '', ownOrigin: OWN, servers: [], isTestEnv: false, carrier: createNodeCarrier() })
  channels.get('file-chosen')?.(event, join(folder, 'chosen'))
  expect(await send('private')).toEqual({ failure: 'Forbidden' })
  await send('chosen')
  expect(received).toEqual([expect.stringContaining('chosen')])
})
