import { expect, test } from 'vitest'
import { createCapability } from '../viewerUtils/createCapability'
import { joinNeighbouringReads } from './joinNeighbouringReads'

const CHUNK = 2 ** 16

/** A file of 64 chunks, each filled with its number, whose server answers when it is told to. */
function serveFile() {
  const file = Uint8Array.from({ length: 64 * CHUNK }, (_, index) => index / CHUNK)
  const asked: { chunks: string; answer: ReturnType<typeof createCapability<void>> }[] = []
  const read = joinNeighbouringReads(async ({ begin, end }) => {
    const answer = createCapability()
    asked.push({ chunks: `${begin / CHUNK}-${end / CHUNK}`, answer })
    await answer.promise
    return file.subarray(begin, end)
  })
  return {
    asked,
    async readChunk(chunk: number) {
      const bytes = await read({ begin: chunk * CHUNK, end: (chunk + 1) * CHUNK })
      expect([bytes.buffer.byteLength, bytes[0], bytes.at(-1)]).toEqual([CHUNK, chunk, chunk])
    },
  }
}

const nextTask = () => new Promise((resolve) => setTimeout(resolve))

test.each([
  { name: 'scattered chunks are read at once', chunks: [5, 9, 1], atOnce: ['5-6', '9-10', '1-2'], later: [] },
  { name: 'neighbours wait and are joined', chunks: [5, 4, 3, 2, 9], atOnce: ['5-6', '9-10'], later: ['2-5'] },
  { name: 'upwards too', chunks: [5, 6, 7], atOnce: ['5-6'], later: ['6-8'] },
  {
    name: 'no more than a megabyte is joined',
    chunks: Array.from({ length: 20 }, (_, index) => index),
    atOnce: ['0-1', '17-18'],
    later: ['1-17', '18-20'],
  },
])('$name', async ({ chunks, atOnce, later }) => {
  const { asked, readChunk } = serveFile()
  const reads: Promise<void>[] = []
  for (const chunk of chunks) {
    reads.push(readChunk(chunk))
    await nextTask()
  }
  for (const round of [atOnce, later]) {
    expect(asked.map(({ chunks }) => chunks)).toEqual(round)
    for (const { answer } of asked.splice(0)) answer.resolve()
    await nextTask()
  }
  await Promise.all(reads)
})

test('a read that fails takes those that share it along, and none that waits for it', async () => {
  const { asked, readChunk } = serveFile()
  const outcomes: Promise<string>[] = []
  for (const chunk of [1, 2, 3]) {
    outcomes.push(readChunk(chunk).then(() => 'read', String))
    await nextTask()
  }
  asked[0].answer.reject(new Error('first'))
  await nextTask()
  asked[1].answer.reject(new Error('joined'))
  expect(await Promise.all(outcomes)).toEqual(['Error: first', 'Error: joined', 'Error: joined'])

  const again = readChunk(2)
  await nextTask()
  asked[2].answer.resolve()
  await again
})
