/*
 * Drives real tables in an open viewer with mouse events and direct calls, then compares the
 * stored record, the drawn paths and the announced events with what is expected. Tests build on
 * setUp, which opens the viewer, logs events and returns addTable, whose helpers take points
 * relative to the table. Cells are written as 'row-column' from 0, so '1-0 1-1' is the first two
 * cells of the second row.
 */
import { recordOf } from '@tests/fixtures/annotationRecords'
import { centerOf, dragMouse, mouse } from '@tests/fixtures/mouse'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, type Point } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { sortCells } from './cellGroups'
import { TableAnnotationElement } from './TableAnnotationElement'

const group = (cells: string) => sortCells(cells.split(' '))

/** A viewer at one pixel a point. Its tables are 120 wide and 90 high, and points count from their top left. */
async function setUp() {
  const app = await openViewer(undefined, { defaultScaleValue: 75 })
  const events: string[] = []
  for (const name of ['annot-table-line-changed', 'annot-table-span-cell', 'annot-table-split-cell'] as const) {
    // Line changes are logged by their action, such as 'ADD', and merges and splits by the event
    // name.
    app.addEventListener(name, (payload) => events.push('action' in payload ? payload.action : name))
  }

  function addTable(fields: Partial<AnnotationData> = {}) {
    // Leaves one table per call, so the cases of a loop do not disturb each other.
    app.removeAllAnnotation()
    const record = recordOf('Table', [100, 100, 220, 190], { hLines: [20, 60], vLines: [40, 80], ...fields })
    const [table] = app.insertAnnotation([record])
    if (!(table instanceof TableAnnotationElement)) throw new Error('No table was drawn')
    // The rectangle is read at each call, so points stay right after the table has moved or been
    // resized.
    const at = (x: number, y: number): Point => {
      const { left, top } = table.container.getBoundingClientRect()
      return [Math.round(left + x), Math.round(top + y)]
    }
    const click = (x: number, y: number, init?: MouseEventInit) => {
      // The order matters: in insert mode the move chooses the place and the release adds the
      // line, while in delete mode the click removes one.
      for (const type of ['mousemove', 'mousedown', 'mouseup', 'click']) mouse(type, at(x, y), init)
    }
    const stored = () => app.annotationManager.getById(record.id)?.data
    const paths = () => Array.from(table.container.querySelectorAll('.back-line'), (line) => line.getAttribute('d'))
    return { table, at, click, stored, paths }
  }
  return { app, events, addTable }
}

const rounded = (lines?: number[]) => lines?.map(Math.round)

test('drawing lays out as many even cells as fit, and a single cell is no table', async () => {
  const { app } = await setUp()
  app.changeAnnotationType('Table')
  const { left, top } = (await showPage(app, 1)).div.getBoundingClientRect()
  const at = (x: number, y: number): Point => [Math.round(left) + 50 + x, Math.round(top) + 50 + y]
  const tables = () => app.annotationManager.filter(({ data }) => data.subtype === 'Table').map(({ data }) => data)

  mouse('mousedown', at(0, 0))
  await expect.poll(() => document.querySelector('.table-widget')).not.toBeNull()
  const drawn = () => ['.horizontal-lines', '.vertical-lines'].map((of) => document.querySelector(of)?.children.length)
  // The counts fit cells of at least 40 by 20: 210 by 100 holds 5 by 5 cells and so 4 lines each
  // way, while 79 by 39 holds one cell and no line. Horizontal lines are counted first.
  for (const [x, y, lines] of [
    [210, 100, [4, 4]],
    [79, 39, [0, 0]],
    [130, 50, [1, 2]],
  ] as const) {
    // Each poll sends the move again, so the test does not depend on the first one being handled.
    await expect.poll(() => mouse('mousemove', at(x, y)) && drawn()).toEqual(lines)
  }
  mouse('mouseup', at(130, 50))
  await expect.poll(tables).toMatchObject([{ id: expect.stringMatching(/^qel_/), hLines: [25] }])
  // Three even columns in 130 put the lines at 43.33 and 86.67.
  expect(rounded(tables()[0].vLines)).toEqual([43, 87])
  expect(tables()[0]).toMatchObject({ spanCellData: [] })

  const [single] = app.insertAnnotation([recordOf('Table', [10, 10, 89, 49])])
  expect(single?.check()).toBe(false)
})

test('a dragged line keeps clear of its neighbours, and never passes one', async () => {
  const { addTable, events } = await setUp()
  // The expected places keep 5 from a neighbour or an edge: 70 is held at 60 - 5 = 55, -50 at 20 +
  // 5 = 25, and 300 at 90 - 5 = 85.
  const cases = [
    { hLines: [20, 40, 60], from: 40, to: 70, saved: [20, 55, 60] },
    { hLines: [20, 40, 60], from: 40, to: -50, saved: [20, 25, 60] },
    { hLines: [20, 60], from: 60, to: 300, saved: [20, 85] },
    // No room: the line on top is grabbed, and stays.
    { hLines: [86, 88], from: 88, to: 89, saved: [86, 88] },
  ]
  // In the last case the range of the line at 88 is turned round, from 91 to 85. The drop at 89 is
  // clamped to 85, which would pass the neighbour at 86, so the line returns to 88.
  for (const { hLines, from, to, saved } of cases) {
    const { at, stored } = addTable({ hLines })
    // The drag ends left of the table, which changes nothing, as a horizontal line follows y
    // alone.
    dragMouse(at(20, from), at(-30, to))
    expect(rounded(stored()?.hLines)).toEqual(saved)
  }
  // A move is announced even when the line goes back to where it was.
  expect(events).toEqual(cases.map(() => 'MOVE'))
})

test('a drag that outlives its table does not bring it back', async () => {
  const { app, addTable } = await setUp()
  const { at, stored } = addTable()
  // Worked out before the removal, because a detached container has a rectangle of zeros.
  const grip = at(20, 20)
  mouse('mousedown', grip)
  app.removeAllAnnotation()
  mouse('mouseup', grip)
  expect(stored()).toBeUndefined()
})

test('insert mode adds a line for each move and release, where there is room, until the table is drawn anew', async () => {
  const { app, addTable, events } = await setUp()
  const { table, at, click, stored } = addTable({ hLines: [20, 60, 63], spanCellData: [group('1-0 1-1')] })
  table.focus = true
  const button = centerOf(table.controlBar?.wrapper.querySelector('[data-type="h-line-add"]'))
  dragMouse(button)

  // 22 is too near the line at 20, so the new line lands at 25.
  click(20, 22)
  // A release without a new move adds nothing, since the last insertion cleared the chosen place.
  mouse('mouseup', at(20, 22))
  // The band from 60 to 63 has no room: the nearest place allowed would be 65, beyond its end.
  click(20, 61)
  click(20, 75)
  expect(rounded(stored()?.hLines)).toEqual([20, 25, 60, 63, 75])
  // The line at 25 cuts through the merged row, which becomes two merged groups, one in each new
  // row.
  expect(stored()?.spanCellData).toEqual([group('1-0 1-1'), group('2-0 2-1')])
  expect(events).toEqual(['ADD', 'ADD'])

  app.updateAnnotations([table.toJSON()])
  click(20, 40)
  expect(events).toHaveLength(2)
  expect(table.controlBar?.wrapper.querySelector('.active')).toBeNull()
})

test('merging takes in the merged cells that it touches, and splitting leaves the others cut', async () => {
  const { addTable, events } = await setUp()
  const { table, at, click, stored, paths } = addTable({ spanCellData: [group('0-0 0-1'), group('2-0 2-1')] })
  // The drag runs from cell 1-1 to 0-1 and touches the merged pair in row 0, so the selection
  // grows to four cells.
  dragMouse(at(60, 40), at(60, 10))
  table.spanCell()
  expect(stored()?.spanCellData).toEqual([group('2-0 2-1'), group('0-0 0-1 1-0 1-1')])

  click(20, 10)
  table.splitCell()
  // The line at 40 is still cut from 60 to 90 by the cells merged in the last row. 'M40 90 V90' is
  // the stretch of no length left after that gap.
  expect(paths()).toEqual(['M0 20 H120', 'M0 60 H120', 'M40 0 V60 M40 90 V90', 'M80 0 V90'])

  click(20, 10)
  // Cells 0-0 and 1-1 are two of the four between those corners, so this merge is refused without
  // an event. The next two clicks fill the box.
  click(60, 40, { ctrlKey: true })
  table.spanCell()
  expect(events).toEqual(['annot-table-span-cell', 'annot-table-split-cell'])
  click(60, 10, { ctrlKey: true })
  click(20, 40, { ctrlKey: true })
  table.spanCell()
  expect(stored()?.spanCellData?.at(-1)).toEqual(group('0-0 0-1 1-0 1-1'))
})

test('splitting part of a merged cell shows what is saved', async () => {
  const { app, addTable } = await setUp()
  const { table, paths } = addTable({ spanCellData: [group('0-0 0-1 0-2')] })
  // The merged cells interrupt the lines at 40 and 80. Once two of the three are taken out, the
  // one left covers no line, so both must be whole again.
  table.tableCell.selectCell(group('0-0 0-1'))
  table.splitCell()
  const shown = paths()
  app.updateAnnotations([table.toJSON()])
  expect(shown).toEqual(paths())
})

test('a locked table cannot be changed', async () => {
  const { app, addTable, events } = await setUp()
  app.registerAnnotation(AnnotationType.Table, { customType: 'found-table', locked: true })
  const { table } = addTable({ customType: 'found-table' })
  const line = table.widget.hLines.lines[0].frontLine
  const send = (type: string) => line.dispatchEvent(new MouseEvent(type, { bubbles: true, clientY: 150 }))

  table.tableCell.selectCell(group('0-0 0-1'))
  table.spanCell()
  table.readyMoveLine(line, 'H')
  table.insertLine('H')
  // The same move and release would finish either a drag or an insertion, had the lock let one
  // begin.
  send('mousemove')
  send('mouseup')
  table.deleteLine()
  send('click')
  expect([events, table.toJSON().hLines]).toEqual([[], [20, 60]])
})

test('lines stay inside a table that is resized, in their order', async () => {
  const { addTable } = await setUp()
  // The first step leaves lines in place if they fit, and later steps scale them: 30 and 60 stay
  // at height 90 and double at 180. If a line would fall outside at once, all are scaled: at
  // height 45 they become 15 and 30.
  const cases = [
    { name: 'stretched after the first step', hLines: [30, 60], heights: [90, 180], lines: [60, 120] },
    { name: 'a first step past the last line', hLines: [30, 60], heights: [45], lines: [15, 30] },
    { name: 'through a height of nothing', hLines: [10, 60], heights: [90, 0, 90], lines: [10, 60] },
    { name: 'inserted into a single row', hLines: [], insert: 60, heights: [90, 45], lines: [30] },
  ]
  for (const { name, hLines, insert, heights, lines } of cases) {
    const { table, click } = addTable({ hLines })
    table.insertLine('H')
    if (insert) click(20, insert)
    for (const height of heights) table.setOutline([100, 100, 220, 100 + height])
    expect(rounded(table.toJSON().hLines), name).toEqual(lines)
  }
})

test('the grid turns with the page and is saved unturned', async () => {
  const { app, addTable } = await setUp()
  const grid = { hLines: [20], vLines: [40, 90], spanCellData: [group('0-0 0-1')] }
  const { table } = addTable(grid)
  // The table is 120 by 90 and zoom 0.75 is one pixel a point. At 90 degrees the horizontal line
  // at 20 stands upright at 90 - 20 = 70. At 180 degrees and double size it lies at 180 - 40 =
  // 140.
  const views = [
    { rotation: 90, zoom: 0.75, hLines: [40, 90], vLines: [70], merged: '0-1 1-1' },
    { rotation: 180, zoom: 1.5, hLines: [140], vLines: [60, 160], merged: '1-1 1-2' },
    { rotation: 270, zoom: 0.75, hLines: [30, 80], vLines: [20], merged: '1-0 2-0' },
  ]
  for (const { rotation, zoom, hLines, vLines, merged } of views) {
    await showPage(app, 1, { rotation, zoom })
    const { widget } = table
    // A scale of 1 leaves the positions in pixels as shown.
    expect([rounded(widget.hLines.toJSON(1)), rounded(widget.vLines.toJSON(1))]).toEqual([hLines, vLines])
    expect(table.tableCell.getSpanCellData()).toEqual([group(merged)])
    const saved = table.toJSON()
    expect([rounded(saved.hLines), rounded(saved.vLines)]).toEqual([[20], [40, 90]])
    // Sorted first, so the order of cells within a saved group does not count.
    expect(saved.spanCellData?.map(sortCells)).toEqual([group('0-0 0-1')])
  }
})
