import type { BridgeHttpRequest, ShellMessage } from '@bridge/types'
import { connectTestSession } from '@tests/session/connectTestSession'
import { stubLocation } from '@tests/session/stubLocation'
import { setBuildSettings } from '@tests/setBuildSettings'
import { afterEach, expect, test, vi } from 'vitest'
import { httpEvent } from './httpEvent'

afterEach(() => vi.unstubAllGlobals())

// A real connection joins chunks as it likes; here every possible cut is certain to be made.
const EVENT = { event: 'update', data: '合同𠮷' }
const TEXT = `event: update\r\ndata: ${JSON.stringify(EVENT)}\r\n\r\ndata: {"never":"ended"}`
const BYTES = [...new TextEncoder().encode(TEXT)].map((byte) => Uint8Array.of(byte))

function openDesktopPage() {
  setBuildSettings({ APP_IS_DESKTOP: 'true' })
  const opened: BridgeHttpRequest[] = []
  const page = Object.assign(new EventTarget(), { Client: { httpStream: opened.push.bind(opened) } })
  vi.stubGlobal('window', page)
  const post = (data: ShellMessage, source: object = page) =>
    page.dispatchEvent(Object.assign(new Event('message'), { source, data }))
  return { opened, post }
}

function listen(cancelToken?: number) {
  const heard: unknown[] = []
  const onclose = () => heard.push('close')
  const over = httpEvent('/compares', { cancelToken, onmessage: ({ data }) => heard.push(data), onclose })
  return { heard, over }
}

test('the browser reads a plain stream byte by byte, also where it expected an enciphered one', async () => {
  stubLocation('https://app.test/')
  connectTestSession({ config: { binary_json: true } })
  const body = new ReadableStream({
    start(controller) {
      for (const byte of BYTES) controller.enqueue(byte)
      controller.close()
    },
  })
  vi.stubGlobal('fetch', async () => new Response(body))
  const { heard, over } = listen()
  await over
  expect(heard).toEqual([EVENT, 'close'])
})

test('desktop streams side by side hear their own bytes, and only from the bridge', async () => {
  const { opened, post } = openDesktopPage()
  connectTestSession()
  const [replaced, first, second] = [listen(1), listen(1), listen(2)]
  expect(opened[0]).toMatchObject({ method: 'POST', data: undefined })

  post({ event: 'http-stream-end', data: { cancelToken: 1 } }, { frame: true })
  for (const chunk of BYTES) post({ event: 'http-stream-data', data: { chunk, headers: {}, cancelToken: 1 } })
  post({ event: 'http-stream-end', data: { cancelToken: 1 } })
  await Promise.all([replaced.over, first.over])
  expect([replaced.heard, first.heard, second.heard]).toEqual([[], [EVENT, 'close'], []])
})
