/*
 * Puts two `MessageHandler` ends on the two ports of one `MessageChannel`, so messages really
 * cross between ports. `connect` returns a function that opens one more named channel on the same
 * pair, which lets a test run two channels side by side.
 */
import { expect, onTestFinished, test } from 'vitest'
import { MessageHandler } from './MessageHandler'

function connect() {
  const { port1, port2 } = new MessageChannel()
  onTestFinished(() => port1.close())
  return (name: string) => ({
    viewer: new MessageHandler(name, `${name}_worker`, port1),
    worker: new MessageHandler(`${name}_worker`, name, port2),
  })
}

test('an answer finds its request, also out of order and with another channel on the port', async () => {
  const open = connect()
  const first = open('d0')
  const second = open('d1')
  // Replaced once the handler for page 0 runs; until `release(10)` that request stays open.
  let release = (_count: number) => {}
  first.worker.on('GetCharCount', (page) => (page === 0 ? new Promise((resolve) => (release = resolve)) : 11))
  second.worker.on('GetCharCount', () => 20)

  // Ids are counted per end, so this request and the second viewer's first one both have id 1. The
  // target name alone keeps their answers apart.
  const slow = first.viewer.sendWithPromise('GetCharCount', 0)
  expect(await second.viewer.sendWithPromise('GetCharCount', 0)).toBe(20)
  expect(await first.viewer.sendWithPromise('GetCharCount', 1)).toBe(11)
  release(10)
  expect(await slow).toBe(10)
})

test("a request fails with its handler's message, and when it has no handler", async () => {
  const { viewer, worker } = connect()('d0')
  worker.on('GetCharCount', () => Promise.reject(new Error('no such page')))
  await expect(viewer.sendWithPromise('GetCharCount', 0)).rejects.toThrow('no such page')
  await expect(viewer.sendWithPromise('SaveDocument')).rejects.toThrow('Unknown message: SaveDocument')
})

test('destroying an end fails its waiting and its later requests', async () => {
  const { viewer, worker } = connect()('d0')
  // Never settles, so the request is still pending when `destroy` runs.
  worker.on('GetCharCount', () => new Promise(() => {}))
  const waiting = viewer.sendWithPromise('GetCharCount', 0)
  viewer.destroy(new Error('engine gone'))
  await expect(waiting).rejects.toThrow('engine gone')
  await expect(viewer.sendWithPromise('GetCharCount', 1)).rejects.toThrow('engine gone')
})
