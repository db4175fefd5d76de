import { expect, test } from 'vitest'
import { compareDocInfo } from './compareDocInfo'

const times = { created: '2024-01-01 10:00:00', modified: '2024-01-02 10:00:00' }

test.each([
  {
    name: 'what both lack is not shared',
    left: { author: '张三', edited: 0 },
    right: { author: '张三', edited: 0 },
    same: ['作者'],
  },
  {
    name: 'the same two times imply the editing time',
    left: { ...times, edited: 1 },
    right: { ...times, edited: 2 },
    same: ['创建内容时间', '最后一次保存时间', '总编辑时间'],
  },
  { name: 'one time does not', left: times, right: { created: times.created }, same: ['创建内容时间'] },
  { name: 'a missing document', left: times, right: undefined, same: [] },
])('$name', ({ left, right, same }) => {
  expect(compareDocInfo(left, right).flatMap(({ label, isSame }) => (isSame ? label : []))).toEqual(same)
})
