import { expect, test } from 'vitest'
import { baselineFileAccepts } from './baselineFileAccepts'

test.each([
  ['.PDF, .docx,xls,', true, '.pdf,.xls'],
  ['.PDF, .docx,xls,', false, '.pdf,.docx'],
  ['.xls,.xlsx', false, '.xls,.xlsx'],
  ['.docx', true, '.pdf,.xlsx,.xls'],
])('%s with the related-party check %s', (configured, isOn, accepted) => {
  expect(baselineFileAccepts(configured, isOn)).toBe(accepted)
})
