import { expect, test } from 'vitest'
import { getShareDiffMode } from './getShareDiffMode'

test.each([
  { left: 'html', right: 'html', page: 'HtmlDiffResult' },
  { left: 'html', right: undefined, page: 'HtmlDiffResult' },
  { left: 'html', right: 'pdf', page: 'DiffResult' },
  { left: 'html', right: 'pdf', config: { is_html_compare: true }, page: 'HtmlDiffResult' },
  { left: 'pdf', right: 'pdf', config: { compare_result_mode: 'html' as const }, page: 'HtmlDiffResult' },
  { left: undefined, right: undefined, page: 'DiffResult' },
])('$left and $right with $config: $page', ({ left, right, config, page }) => {
  expect(getShareDiffMode({ file1_render_mode: left, file2_render_mode: right, config })).toBe(page)
})
