import { expect, test } from 'vitest'
import { settleTypeChoice } from './settleTypeChoice'

test.each([
  { ticked: '', settled: 'all' },
  { ticked: 'para_insert all', settled: 'all' },
  { ticked: 'all para_insert', settled: 'para_insert' },
  { ticked: 'para_insert para_delete', settled: 'para_insert para_delete' },
  { ticked: 'para_insert para_delete page_header_change', settled: 'page_header_change' },
  { ticked: 'page_header_change page_footer_change', settled: 'page_header_change page_footer_change' },
  { ticked: 'page_header_change para_insert', settled: 'para_insert' },
])('[$ticked] becomes [$settled]', ({ ticked, settled }) => {
  expect(settleTypeChoice(ticked.split(' ').filter(Boolean)).join(' ')).toBe(settled)
})
