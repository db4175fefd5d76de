import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, onTestFinished, test, vi } from 'vitest'
import { getAnalysisDurationSeconds } from '@/session/api/compareStatus'
import { RecordStore } from '../storage/RecordStore'
import { Kind, NO_PARENT, Status, type StoredComparison } from '../storage/StoredComparison'
import { TaskStore } from '../storage/TaskStore'

/** A data folder with these comparisons, numbered from 1. */
function store(comparisons: Partial<StoredComparison>[]): string {
  const dataDir = temporaryFolder()
  for (const [index, fields] of comparisons.entries()) {
    const id = index + 1
    const plain = { type: Kind.PAIR, parent: NO_PARENT, status: Status.DONE, config: {}, created_utc: 1, upload_at: 1 }
    mkdirSync(join(dataDir, `comparisons/${id}`), { recursive: true })
    writeFileSync(
      join(dataDir, `comparisons/${id}/comparison.json`),
      JSON.stringify({ id, uuid: `uuid-${id}`, ...plain, ...fields }),
    )
  }
  return dataDir
}

test("a folder's analysis took as long as those of its pairs, however old it is", async () => {
  const ran = (start: number, seconds: number) => ({
    parent: 1,
    time_table: {
      parse1_start_time: start,
      parse1_end_time: start,
      process_start_time: start,
      process_finished_time: start + seconds,
    },
    finished_utc: start + seconds,
  })
  const failed = { parent: 1, status: Status.FAILED, finished_utc: 9000 }
  const { api } = await startTestService({
    dataDir: store([{ type: Kind.FOLDER }, ran(5000, 40), ran(8000, 2), failed]),
  })
  const duration = async (id: number, parent?: number) => getAnalysisDurationSeconds(await api.row(id, parent))
  expect([await duration(1), await duration(4, 1)]).toEqual([42, undefined])
})

test("a list goes through everybody's comparisons once, not again for each of them, and looks once for a task", async () => {
  const folders = Array(20).fill({ uid: 1, type: Kind.FOLDER })
  const others = [...Array(20).fill({ uid: 7 }), ...Array(20).fill({ uid: 7, task: { id: 1 } })]
  const { api } = await startTestService({ dataDir: store([...folders, ...others]) })
  const walks = vi.spyOn(RecordStore.prototype, 'all')
  const looks = vi.spyOn(TaskStore.prototype, 'find')
  onTestFinished(() => void vi.restoreAllMocks())
  expect(await api.call('POST /compares', {})).toMatchObject({ total: 20 })
  expect([walks.mock.calls.length, looks.mock.calls.length]).toEqual([1, 1])
})

test('of the lists in one session the newest two stay live, and folders make room first; each gets its page', async () => {
  const waiting = { uid: 1, status: Status.AWAIT_UPLOAD }
  const dataDir = store([{ uid: 1, type: Kind.FOLDER }, { ...waiting, parent: 1 }, waiting])
  const { api, url } = await startTestService({ dataDir })
  const ended: string[] = []
  async function open(name: string, parent?: number, client = api) {
    const response = await client.fetch('POST /compares', { parent, sse: true })
    response.text().then(
      (events) => ended.push(events.startsWith('event: initial') ? name : events),
      () => {},
    )
  }

  await open('of another session', undefined, await new ApiClient(url).signIn())
  await open('page 1')
  for (const name of ['folder 1', 'folder 2']) await open(name, 1)
  await open('page 2')
  await open('folder 3', 1)
  await open('page 3')
  await expect.poll(() => ended.toSorted()).toEqual(['folder 1', 'folder 2', 'folder 3', 'page 1'])
})
