import { expect, onTestFinished, test } from 'vitest'
import { SIDES } from '../ShownDiff'
import { htmlLinePoints } from './htmlLinePoints'

/** Between two panes that are 560 px wide. */
const ICON = { left: 600, right: 620, top: 95, bottom: 115 }
const PANES = { left: 0, right: 660 }

const ALONG_THE_ROW = ['200,100 584,100 592,105 600,105', '620,105 628,105 636,100 760,100']

/** To "x", in the second cell of a row that is 100 px high, begins at 100 and is wider than its pane. */
test.each([
  { to: 'a cell', cell: '<td id="x">1,137.00', lines: ALONG_THE_ROW },
  { to: 'a cell of a workbook', pane: 'excel-sheet-content', cell: '<td id="x">1,137.00', lines: ALONG_THE_ROW },
  { to: "a cell's only paragraph", cell: '<td> <p id="x">1,137.00</p> ', lines: ALONG_THE_ROW },
  {
    to: 'one of several paragraphs',
    cell: '<td><p>1,137.00<p id="x">1,274.00',
    lines: ['200,155 584,155 592,105 600,105', '620,105 628,105 636,155 760,155'],
  },
  {
    to: 'a word in a cell',
    cell: '<td data-diff-block="1" style="vertical-align:top">1,137 <span id="x" style="float:right;margin-top:20px">€</span>',
    lines: ['200,120 584,120 592,105 600,105', '620,105 628,105 636,120 760,120'],
  },
  {
    to: 'a row',
    row: '<tr id="x">',
    cell: '<td>1,137.00',
    lines: ['560,150 584,150 592,105 600,105', '620,105 628,105 636,150 660,150'],
  },
])('the line to $to strikes out no other cell', ({ pane = 'table-scroller', row = '<tr>', cell, lines }) => {
  const drawn = SIDES.map((side) => {
    const content = document.createElement('div')
    content.innerHTML = `<style>td { width: 100px; padding: 0 } p { height: 20px; margin: 10px 0 }</style>
      <div class="${pane}" style="position:fixed;top:100px;left:${PANES[side]}px;width:560px;overflow:auto">
      <table style="width:900px;height:100px;border-spacing:0">${row}<td>1,650.00${cell}<td style="width:700px">1,975.00</table>`
    document.body.append(content)
    onTestFinished(() => content.remove())
    return htmlLinePoints(side, content.querySelector('#x') ?? content, ICON).join(' ')
  })
  expect(drawn).toEqual(lines)
})
