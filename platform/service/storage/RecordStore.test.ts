import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, onTestFinished, test, vi } from 'vitest'
import { RecordStore } from './RecordStore'

const KEEP_WRITING = `for (let n = 0; ; n++) {
  fs.writeFileSync(process.argv[1] + '/' + n, '')
  if (n === 200) fs.writeSync(1, 'busy')
}`

test('a record is removed whole while another process is writing into its folder', async () => {
  const folder = temporaryFolder()
  const store = new RecordStore<{ id: number }>(folder, () => {})
  const record = store.create((id) => ({ id }))
  const writer = spawn(process.execPath, ['-e', KEEP_WRITING, store.path(record.id)])
  onTestFinished(() => void writer.kill())
  await once(writer.stdout, 'data')
  store.remove(record)
  expect(readdirSync(folder)).toEqual(['last-id.json'])
})

test('what a cut-off start of a record left is removed, unless it holds a document', () => {
  const folder = temporaryFolder()
  for (const name of ['1', '2', '3']) mkdirSync(join(folder, name))
  writeFileSync(join(folder, '2/document0.pdf'), 'a document')
  writeFileSync(join(folder, '3/record.json.draft'), '{"id"')
  const log = vi.fn()
  const store = new RecordStore<{ id: number }>(folder, log)
  expect(log.mock.calls).toEqual([[expect.stringContaining(join(folder, '2'))]])
  expect([readdirSync(folder), store.create((id) => ({ id })).id]).toEqual([['2'], 4])
})
