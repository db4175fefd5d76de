import { scriptRequests } from '@tests/harness/scriptRequests'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { DiffStatus } from '@/session/api/DiffStatus'
import { useMatchedPairs } from './useMatchedPairs'

vi.mock('@/session/request/request')
vi.mock('@/base/notices/notification')

const openPage = () => effectScope().run(useMatchedPairs) ?? expect.fail()

test("pairs go out with this opening's column marks and without names; until they have, the dialog stays", async () => {
  setBuildSettings({ APP_DIST: 'ZOLTRA' })
  const side = { name: 'archive', files: [] }
  const CONFIRMATION = 'POST /compare/folder/compressed/5'
  const { last } = scriptRequests({
    'POST /compares': {
      data: { items: [{ compressed_folder: { folder: { file1: side, file2: side, matches: [] } } }] },
    },
  })
  const pairs = openPage()
  pairs.matchFilesColumn[0].push('a.pdf')
  await pairs.open({ id: 5, type: 2, status: DiffStatus.AWAIT_MATCHED })
  pairs.matchFilesColumn[1].push('b.pdf')

  const data = [{ file1_name: 'a.pdf', file2_name: 'b.pdf', file1: 'first' }]
  const submit = () => pairs.submit({ compareId: 5, data }, { ignore_case: true })
  const failing = submit()
  expect(last(CONFIRMATION).data).toEqual({
    config: { ignore_case: true },
    file_pairs: [{ file1: 'first', file1_column: 0, file2_column: 1 }],
  })
  expect(pairs.isSubmitting).toBe(true)
  await last(CONFIRMATION).fail({ message: '服务器正忙' })
  await failing
  expect([pairs.isSubmitting, pairs.opening?.compareInfo.compareId]).toEqual([false, 5])

  const succeeding = submit()
  await last(CONFIRMATION).answer({})
  await succeeding
  expect(pairs.opening).toBeUndefined()
})

test('the pairs of the row that was clicked last are shown, in whatever order the answers come', async () => {
  const { sent } = scriptRequests()
  const pairs = openPage()
  const openings = [5, 6].map((id) => pairs.open({ id, type: 2, status: DiffStatus.AWAIT_MATCHED }))
  const side = { name: 'archive', files: [] }
  const answer = { data: { items: [{ compressed_folder: { folder: { file1: side, file2: side, matches: [] } } }] } }
  for (const request of sent.toReversed()) await request.answer(answer)
  await Promise.all(openings)
  expect(pairs.opening?.compareInfo.compareId).toBe(6)
})
