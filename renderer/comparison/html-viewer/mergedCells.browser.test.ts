import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import type { MarkedDiff } from './formatDiffNode'
import HtmlDocumentViewer from './HtmlDocumentViewer.vue'

enableAutoUnmount(afterEach)

/** Groups within a group, whose text can be hidden by itself, and at the end a row that has no cells of its own. */
const TABLE = `<style>table { table-layout: fixed; width: 300px; border-spacing: 0 } tr { height: 20px } td { padding: 0 }</style>
  <table data-zqdid=t><colgroup><col><col><col></colgroup>
  <tr data-zqdid=a><td rowspan=4 data-zqdid=A><b data-zqdid=A1>A</b><td rowspan=2 data-zqdid=B>B<td data-zqdid=1>1
  <tr data-zqdid=b><td data-zqdid=2>2
  <tr data-zqdid=c><td rowspan=2 data-zqdid=C>C<td data-zqdid=3>3
  <tr data-zqdid=d><td data-zqdid=4>4
  <tr data-zqdid=e><td rowspan=2 colspan=2 data-zqdid=E>E<td rowspan=2 data-zqdid=5>5
  <tr data-zqdid=f></table>`

async function show(isExcel: boolean, diffList: MarkedDiff[]) {
  const htmlRaw = isExcel ? TABLE.replace('=t', '$& data-zqd-sheetname=S') : TABLE
  const viewer = mount(HtmlDocumentViewer, {
    props: { side: 'left', htmlRaw, isExcel, diffList, isOnlyShowCurrentDiff: false },
    attrs: { style: 'width: 500px; height: 400px' },
    attachTo: document.body,
  })
  await expect.poll(() => viewer.emitted('html-rendered')).toHaveLength(1)
  /** What stands in the three columns of each row. */
  const seen = () =>
    viewer.findAll('tr').flatMap(({ element }) => {
      const { left, top, height } = element.getBoundingClientRect()
      const cells = [50, 150, 250].map((x) => document.elementFromPoint(left + x, top + height / 2)?.closest('td'))
      return height > 0 ? cells.map((cell) => cell && (cell.textContent?.trim() || '-')).join('') : []
    })
  return { viewer, seen }
}

const missing = (node_id: string, after = true, id = node_id): MarkedDiff => ({
  id,
  type: 'line_insert',
  left: [{ node_id, after }],
})
const changed = (node_id: string): MarkedDiff => ({
  id: node_id,
  type: 'cells_change',
  left: [{ node_id, highlights: [[0, 1]] }],
})

test.each([
  { place: 'at the top', diffs: [missing('a', false)], rows: '--- AB1 AB2 AC3 AC4 EE5 EE5' },
  { place: 'in a group', diffs: [missing('a')], rows: 'AB1 AB- AB2 AC3 AC4 EE5 EE5' },
  { place: 'between inner groups', diffs: [missing('b')], rows: 'AB1 AB2 A-- AC3 AC4 EE5 EE5' },
  { place: 'behind a group', diffs: [missing('d')], rows: 'AB1 AB2 AC3 AC4 --- EE5 EE5' },
  { place: 'at the end', diffs: [missing('e')], rows: 'AB1 AB2 AC3 AC4 EE5 EE5 ---' },
  {
    place: 'in several places',
    diffs: [missing('a'), missing('a', true, 'a2'), missing('c'), missing('d'), missing('d', true, 'd2')],
    rows: 'AB1 AB- AB- AB2 AC3 AC- AC4 --- --- EE5 EE5',
  },
])('a blank row $place is as wide as its table, and all others keep their columns', async ({ diffs, rows }) => {
  const { seen } = await show(false, diffs)
  expect(seen().join(' ')).toBe(rows)
})

test.each([
  { isExcel: true, diffs: [changed('2'), changed('4')], rows: 'AB2 AC4' },
  { isExcel: false, diffs: [changed('2'), changed('4')], rows: 'AB2 AC4' },
  { isExcel: true, diffs: [missing('b'), changed('3')], rows: 'A-- AC3' },
  { isExcel: false, diffs: [missing('b'), changed('3')], rows: 'A-- AC3' },
  { isExcel: false, diffs: [missing('t'), changed('3')], rows: 'AC3' },
])('only differences: $rows, in a workbook: $isExcel', async ({ isExcel, diffs, rows }) => {
  const { viewer, seen } = await show(isExcel, diffs)
  const all = seen()
  await viewer.setProps({ isOnlyShowDiffs: true })
  expect(seen().join(' ')).toBe(rows)

  // one that is marked meanwhile is not among those
  await viewer.vm.checkDiffItemDom(missing('c'))
  expect(seen().join(' ')).toBe(rows)
  await viewer.setProps({ isOnlyShowDiffs: false })
  expect(seen()).toEqual(all.toSpliced(all.indexOf('AC4'), 0, 'AC-'))
})
