import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, onTestFinished, test } from 'vitest'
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
