import { expect, test } from 'vitest'
import { chooseProgress, chooseStatusControl } from './chooseTaskOperation'

test.each([
  { statuses: [1, 6, 11, 15], control: { kind: 'busy', label: '排队中...' } },
  { statuses: [16], control: { kind: 'busy', label: '等待上传' } },
  { statuses: [2], control: { kind: 'busy', label: '比对中' } },
  { statuses: [13], control: { kind: 'busy', label: '-' } },
  { statuses: [3, 12], control: { kind: 'button', label: '比对结果', disabled: false } },
  { statuses: [18], control: { kind: 'button', label: '比对结果', disabled: true } },
  { statuses: [5], control: { kind: 'button', label: '比对中', disabled: true } },
  { statuses: [4], control: { kind: 'status', label: '比对失败', isFailure: true } },
])('status $statuses: $control.label', ({ statuses, control }) => {
  for (const status of statuses) expect(chooseStatusControl({ status })).toMatchObject(control)
})

test('only a running comparison that has reported has a bar', () => {
  const progress_data = { progress: 41.9, file1_page: 3, file2_page: 3, seconds_per_page: 20 }
  expect(chooseProgress({ status: 2, progress_data })).toEqual({
    kind: 'progress',
    percent: 41,
    estimate: '预计共 2 分钟',
  })
  expect(chooseProgress({ status: 2, progress_data: {} })).toBeUndefined()
  expect(chooseProgress({ status: 3, progress_data })).toBeUndefined()
})
