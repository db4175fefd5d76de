/*
 * Pins down which answers `readDiffAnswer` accepts and which it refuses. Each sample is tried bare
 * and again under `data`, and both forms must end in the same envelope or the same error.
 */
import { expect, test } from 'vitest'
import { readDiffAnswer } from './readDiffAnswer'

const one = [{ id: 1, type: 'chars_replace' }]
/**
 * Accepted without a `total_diff`, yet refused further down beside a count of 3, because no
 * element is a difference record.
 */
const ocrOnly = [{ left_ocr: {}, right_ocr: {} }]

test.each([
  { sent: one, data: one },
  { sent: [], data: [] },
  { sent: { result: one, total_diff: 1 }, data: { result: one, total_diff: 1 } },
  { sent: { result: ocrOnly }, data: { result: ocrOnly } },
  { sent: { total_diff: 0 }, data: { result: [], total_diff: 0 } },
])('$sent is a result, bare or in an envelope', ({ sent, data }) => {
  expect([readDiffAnswer(sent), readDiffAnswer({ data: sent })]).toEqual([{ data }, { data }])
})

test.each([
  'null',
  '{}',
  '"ok"',
  '{"result":"ok"}',
  '{"total_diff":3}',
  '{"result":[],"total_diff":3}',
  '{"result":[{"left_ocr":{},"right_ocr":{}}],"total_diff":3}',
])('%s is none', (text) => {
  for (const answer of [text, `{"data":${text}}`])
    expect(() => readDiffAnswer(JSON.parse(answer))).toThrow('未收到差异数据')
})
