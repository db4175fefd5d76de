/*
 * Queues five comparisons while the jobs are stopped, two of them in a folder, and reorders them.
 * The order is then checked twice: in the waiting list, and by what a second service on the same
 * data folder finishes first.
 */
import { makePdf } from '@tests/fixtures/makePdf'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import type { QueuedCompare } from '@/session/api/compareQueue'

const pair = { left: await makePdf({ pages: ['甲'] }), right: await makePdf({ pages: ['乙'] }) }

test('a new order is followed, also after a restart; a folder is one item', async () => {
  const first = await startTestService()
  // Keeps everything waiting until the new order is given.
  first.jobs.stop()
  const [a, b] = [await first.api.upload(pair), await first.api.upload(pair)]
  const folder = (await first.api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' }))
    .id
  const inFolder = { ...pair, fields: { parent: folder } }
  const [c, d, e] = [await first.api.upload(inFolder), await first.api.upload(pair), await first.api.upload(inFolder)]

  const admin = await first.signInAs('admin')
  // 999 names nothing and is to be passed over; a is not named and is to come after those that
  // are.
  await admin.call('PUT /compares/adjust-priority', [{ id: d }, { id: 999 }, { id: folder }, { id: b }])
  const waiting = await admin.call<QueuedCompare[]>('GET /compares/waiting')
  expect(waiting.map(({ id, cmp_type, cmp_list }) => [id, cmp_type, cmp_list?.map(({ id }) => id)])).toEqual([
    [d, 'normal', undefined],
    [folder, 'folder', [c, e]],
    [b, 'normal', undefined],
    [a, 'normal', undefined],
  ])
  await first.close()

  const finished: number[] = []
  const { api } = await startTestService({
    dataDir: first.dataDir,
    log: (line) => finished.push(Number(/^Comparison (\d+)/.exec(line)?.[1])),
  })
  // a is expected last, so once it has ended the others must be in the log.
  await api.ended(a)
  expect(finished).toEqual([d, c, e, b, a])
})
