/*
 * Checks how the render mode of one side is settled, with one row for each rule and the rule as
 * the test's name.
 */
import { expect, test } from 'vitest'
import { getFileRenderMode } from './getFileRenderMode'

/**
 * Shared by the two hybrid rows: `a.xlsx` ends like a workbook and gives HTML, while `a.xlsx.pdf`
 * does not and stays undecided.
 */
const hybrid = { compare_result_mode: 'hybrid' }

test.each([
  { rule: 'the record decides', file: { renderMode: 'pdf', config: { is_html_compare: true } }, mode: 'pdf' },
  { rule: 'also in ZOLTRA', file: { renderMode: 'html', zoltra: true }, mode: 'html' },
  { rule: 'which guesses nothing', file: { zoltra: true, config: { is_html_compare: true } }, mode: undefined },
  { rule: 'shared workbook without pages', file: { shared: true, name: 'A.XLS' }, mode: 'html' },
  { rule: 'shared workbook with pages', file: { shared: true, name: 'a.xls', pageInfo: [] }, mode: undefined },
  { rule: 'own workbook without pages', file: { name: 'a.xlsx' }, mode: undefined },
  { rule: 'workbook of a hybrid result', file: { name: 'a.xlsx', config: hybrid }, mode: 'html' },
  { rule: 'its other side', file: { name: 'a.xlsx.pdf', config: hybrid }, mode: undefined },
  { rule: 'HTML result', file: { name: 'a.docx', config: { compare_result_mode: 'html' } }, mode: 'html' },
])('$rule', ({ file, mode }) => {
  // The row is spread last, so it overrides these defaults and needs to name only what its rule is
  // about.
  expect(getFileRenderMode({ zoltra: false, shared: false, config: {}, ...file })).toBe(mode)
})
