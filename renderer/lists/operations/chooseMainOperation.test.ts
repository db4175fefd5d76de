/*
 * Checks the choice of a row's main operation by a table. Each case gives the record's fields, the
 * circumstances that differ from USUAL, and the part of the operation that matters, or undefined
 * where nothing may be offered.
 */
import { expect, test } from 'vitest'
import { DiffStatus } from '@/session/api/DiffStatus'
import { chooseMainOperation } from './chooseMainOperation'

const { AWAIT_MATCHED, AWAIT_UPLOAD, COMPARING, CREATE, DONE_WITH_COMMENT, FAIL, REVIEW, SUCCESS } = DiffStatus
/**
 * The fraction shows that percentages are rounded down to 40, and the 30 pages in sum feed the
 * estimates.
 */
const pages = { progress: 40.9, file1_page: 10, file2_page: 20 }
const USUAL = {
  isFolder: false,
  isInUploadQueue: false,
  offersUpload: true,
  offersResult: false,
}

// Several cases differ in one point to pin the order of the checks: a failed folder with progress
// shows 40 percent, while a failed single comparison with the same progress shows its error. The
// estimates multiply 30 pages by the seconds per page: 1.5 gives 45 seconds, 0.01 gives 0.3 and so
// no text, 3 gives 90 seconds, told as 1 minute.
test.each([
  [{ status: AWAIT_UPLOAD, toUpload: true }, { isInUploadQueue: true }, { label: '上传中...' }],
  [{ status: AWAIT_UPLOAD }, { isInUploadQueue: true }, { label: '文件上传中' }],
  [{ status: AWAIT_UPLOAD }, {}, { action: 'upload' }],
  [{ status: AWAIT_UPLOAD }, { offersUpload: false }, undefined],
  [{ status: AWAIT_MATCHED }, { isFolder: true }, { action: 'confirmPairs' }],
  [{ status: FAIL, progress_data: pages }, { isFolder: true }, { percent: 40 }],
  [{ status: FAIL }, { isFolder: true }, { action: 'showError' }],
  [{ status: SUCCESS }, { isFolder: true, offersResult: true }, undefined],
  [{ status: SUCCESS }, { offersResult: true }, { action: 'openResult', disabled: false }],
  [{ status: DONE_WITH_COMMENT }, { offersResult: true }, { action: 'openResult', disabled: true }],
  [{ status: FAIL, progress_data: pages }, {}, { action: 'showError' }],
  [{ status: CREATE, progress_data: pages }, {}, { label: '排队中...' }],
  [{ status: COMPARING, progress_data: { ...pages, seconds_per_page: 1.5 } }, {}, { estimate: '预计共 45 秒' }],
  [{ status: COMPARING, progress_data: { ...pages, seconds_per_page: 0.01 } }, {}, { estimate: undefined }],
  [{ status: COMPARING, progress_data: { ...pages, seconds_per_page: 3 } }, {}, { estimate: '预计共 1 分钟' }],
  [{ status: COMPARING, progress_data: { progress: 5 } }, {}, { percent: 5, estimate: undefined }],
  [{ status: COMPARING, progress_data: { progress: 100 } }, {}, { label: '比对中...' }],
  [{ status: REVIEW, progress_data: {} }, {}, undefined],
])('%j with %j offers %j', (row, circumstances, offered) => {
  const operation = chooseMainOperation({ id: 1, type: 1, ...row }, { ...USUAL, ...circumstances })
  // An undefined expectation short-circuits and must be matched exactly; any other is compared
  // only in the keys it lists.
  expect(operation).toEqual(offered && expect.objectContaining(offered))
})
