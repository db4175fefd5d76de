import { expect, test } from 'vitest'
import { failureMessage } from './failureMessage'

test.each([
  { failure: new TypeError("Cannot read properties of null (reading 'data')"), shown: '网络错误' },
  { failure: new SyntaxError('Unexpected end of JSON input'), shown: '网络错误' },
  { failure: new Error('未收到差异数据'), shown: '未收到差异数据' },
])('a user reads $shown for $failure', ({ failure, shown }) => {
  expect(failureMessage(failure)).toBe(shown)
})
