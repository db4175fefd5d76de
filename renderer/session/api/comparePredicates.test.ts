/*
 * Pins down the status predicates, task texts and file kinds with tables of codes, so a changed
 * code shows up as a changed list.
 */
import { expect, test } from 'vitest'
import { formatterTotalDiff, hasDiffingFiles, isCanRecompareStatus, isNeedFreshFileStatus } from './comparePredicates'
import { getFileIconSuffix, isExcelFile } from './fileKinds'
import { getTaskTextByStatus } from './taskStatus'

/**
 * Runs through the codes 1 to 18, so each expected list also states which statuses are excluded.
 */
const STATUSES = Array.from({ length: 18 }, (_, index) => index + 1)
const where = (holds: (row: { status: number; type: number }) => unknown) =>
  STATUSES.filter((status) => holds({ status, type: 1 }))

test('the statuses in which a pair is refreshed, waited for, counted and compared again', () => {
  expect(where(isNeedFreshFileStatus)).toEqual([1, 2, 6, 7, 8, 9, 10, 11, 13, 15])
  // Differs from the list above by 16 alone, which counts as still differing but is not refreshed.
  expect(where((row) => hasDiffingFiles([row]))).toEqual([1, 2, 6, 7, 8, 9, 10, 11, 13, 15, 16])
  expect(where((row) => formatterTotalDiff({ ...row, total_diff: 0 }) === 0)).toEqual([3, 12, 18])
  expect(where(isCanRecompareStatus)).toEqual([3, 4])
})

// For a folder, status 3 is refreshed whatever the progress, even null or 101, while status 2 is
// not, even at 100.
test.each([
  [3, null, true],
  [3, { progress: 0 }, true],
  [3, { progress: 101 }, true],
  [2, { progress: 100 }, false],
  [2, {}, false],
  [16, null, false],
])('a folder of status %i and progress %j is refreshed: %s', (status, progress_data, expected) => {
  expect(isNeedFreshFileStatus({ type: 2, status, progress_data })).toBe(expected)
})

test.each([
  [undefined, 6, ''],
  [4, 1, '已完成'],
  [4, 6, '已完成-冻结'],
  [4, undefined, '已完成'],
])('task status %s with control status %s reads "%s"', (taskStatus, controlStatus, text) => {
  expect(getTaskTextByStatus({ taskStatus, controlStatus })).toBe(text)
})

// A name without a dot gives the whole name in lower case, and type 2 yields the folder icon
// despite the extension.
test('a file is known by its last extension, in any case', () => {
  expect(['a.b.PDF', 'README', ''].map((name) => getFileIconSuffix(name))).toEqual(['pdf', 'readme', ''])
  expect(getFileIconSuffix('a.pdf', { type: 2 })).toBe('folder')
  expect(['a.XLSM', 'a.xls.pdf', undefined].map(isExcelFile)).toEqual([true, false, false])
})
