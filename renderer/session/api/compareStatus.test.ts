import { expect, test } from 'vitest'
import { createCancelSource } from '@/session/request/cancellation'
import type { UploadQueueEntry } from '../protocol/UploadQueueEntry'
import {
  formateSecond,
  getAnalysisDurationSeconds,
  isSameUploadingCompare,
  setUploadingCompareInfo,
} from './compareStatus'

function upload(fields: Record<string, string>, rest: Partial<UploadQueueEntry> = {}): UploadQueueEntry {
  const formData = new FormData()
  for (const [key, value] of Object.entries(fields)) formData.append(key, value)
  return { id: 'u', type: 'compare', sources: createCancelSource(), progress: null, formData, ...rest }
}

test.each([
  { name: 'running into the folder', entry: upload({ parent: '42' }, { progress: 60 }), belongs: true },
  { name: 'waiting, named by its form', entry: upload({ cmp_id: '42' }), belongs: true },
  { name: 'sent into the folder', entry: upload({ parent: '42' }, { progress: 100 }), belongs: false },
  { name: 'sent, but queued for it', entry: upload({}, { progress: 100, compareId: 42 }), belongs: true },
  { name: 'without a form', entry: { progress: 1 }, belongs: false },
])('an upload $name: $belongs', ({ entry, belongs }) => {
  expect(isSameUploadingCompare(entry, '42')).toBe(belongs)
})

test('a row takes over the first of its pending uploads, missing names included; a folder keeps its names', () => {
  const queue = [
    upload({ cmp_id: '1' }),
    upload({ cmp_id: '2' }, { name1: 'new', progress: 5 }),
    upload({ cmp_id: '2' }),
    upload({ parent: '4' }, { name1: 'inside' }),
  ]
  const row = { id: 2, name1: 'a', name2: 'b' }
  expect(setUploadingCompareInfo(row, queue)).toBe(row)
  expect(row).toEqual({ id: 2, name1: 'new', progress: 5, toUpload: true, sources: queue[1].sources })
  expect(setUploadingCompareInfo({ id: 3 }, queue)).toStrictEqual({ id: 3 })
  expect(setUploadingCompareInfo({ id: 4, name1: 'folder' }, queue)).toMatchObject({ name1: 'folder', toUpload: true })
})

const STAGES = {
  process_start_time: 100.7,
  process_finished_time: '160.2',
  parse1_start_time: 10.5,
  parse2_start_time: 12.9,
}

test.each([
  { row: { time_table: { ...STAGES, parse1_end_time: 50.1, parse2_end_time: 48 } }, seconds: 100 },
  { row: { time_table: { ...STAGES, parse1_end_time: '', parse2_end_time: 48 } }, seconds: 98 },
  { row: { time_table: STAGES, parse_utc: 7, finished_utc: 7 }, seconds: 1 },
  { row: { time_table: null, parse_utc: 0, finished_utc: '9.9' }, seconds: 9 },
  { row: { parse_utc: 'soon', finished_utc: 9 }, seconds: undefined },
  { row: undefined, seconds: undefined },
])('$row took $seconds', ({ row, seconds }) => {
  expect(getAnalysisDurationSeconds(row)).toBe(seconds)
})

test.each([
  [90_061, '1天1小时1分1秒'],
  [86_400, '1天0小时0分0秒'],
  [3600, '1小时0分0秒'],
  [100, '1分40秒'],
  [120, '2分钟'],
  [59, '59秒'],
  [0.5, '1秒'],
  [-70, '1秒'],
])('%d seconds read %s', (seconds, text) => {
  expect(formateSecond(seconds)).toBe(text)
})
