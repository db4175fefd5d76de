/*
 * Checks the records made for the start of a drawing, for a finished widget and for two creations
 * in a row. The first two tests are tables of cases compared with `toMatchObject`, so a case lists
 * just the fields that matter for it and other fields may differ unnoticed. The last test looks
 * for state shared between records.
 */
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import type { WidgetData } from '../WidgetParameters'
import { AnnotationDataFactory } from './AnnotationDataFactory'

/**
 * Both corners are the same point, as when a drawing has just begun.
 */
const rect: Rect = [10, 20, 10, 20]
const author = { author: 'Mei', authorID: 'mei' }
/**
 * The factory reads nothing but `ParentType`, so a plain object can take the place of a class.
 */
const app = { customAnnotClassMap: new Map([['zone', { ParentType: AnnotationType.Polygon }]]) }
const quadPoints = [[{ x: 1, y: 2 }]]

// Text markup cannot start from a rectangle, an unregistered name has no parent kind, and '5' is
// the number of `Square`, not its name. These three give null.
test.each([
  { type: 'Square', record: { annotationType: 5, rect, customType: undefined, color: [72, 145, 243], authorID: '' } },
  { type: 'Table', record: { id: expect.stringMatching(/^qel_[0-9a-f]{32}$/) } },
  { type: 'Line', record: { lineCoordinates: rect, lineEndpoints: ['None', 'OpenArrow'] } },
  { type: 'Ink', record: { rect: [0, 0, 0, 0], inkLists: '[[{"x":10,"y":20}]]' } },
  { type: 'zone', record: { subtype: 'Polygon', customType: 'zone', vertices: [[10, 20]], borderStyle: { width: 1 } } },
  { type: 'Highlight', record: null },
  { type: 'unregistered', record: null },
  { type: '5', record: null },
])('the record that starts a drawing of $type', ({ type, record }) => {
  const made = AnnotationDataFactory.fromRect({ ...app, currentAnnotType: type }, rect, 3)
  if (record) expect(made).toMatchObject({ pageNumber: 3, ...record })
  else expect(made).toBeNull()
})

// The colour of a highlight depends on `subj`: with 'Rect' it is the colour of a square. Ink keeps
// the widget's rectangle here, whereas a drawing that starts has zeros.
test.each<{ widget: Partial<WidgetData>; record: object }>([
  { widget: { subtype: 'Highlight', quadPoints }, record: { subj: 'Highlight', color: [250, 205, 90], quadPoints } },
  { widget: { subtype: 'Highlight', subj: 'Rect' }, record: { subj: 'Rect', color: [72, 145, 243] } },
  { widget: { subtype: 'StrikeOut', quadPoints }, record: { subj: 'StrikeOut', color: [251, 91, 136], quadPoints } },
  { widget: { subtype: 'Ink', inkLists: quadPoints }, record: { rect, inkLists: '[[{"x":1,"y":2}]]' } },
  {
    widget: { subtype: 'Table', hLines: [5], vLines: [7], spanCellData: [[[0, 1]]] },
    record: { hLines: [5], vLines: [7], spanCellData: [[[0, 1]]] },
  },
  { widget: { subtype: 'Polygon', customType: 'zone', vertices: [[1, 2]] }, record: { customType: 'zone' } },
])('a finished $widget.subtype widget becomes a record of the current user', ({ widget, record }) => {
  const made = AnnotationDataFactory.fromWidget(app, { rect, pageNumber: 3, ...widget }, author)
  expect(made).toMatchObject({ subtype: widget.subtype, titleObj: { str: 'Mei' }, authorID: 'mei', ...record })
})

test('records share neither id nor colour', () => {
  const factory = new AnnotationDataFactory({ pageNumber: 1 })
  const [first, second] = [1, 2].map(() => factory.create('Square', undefined, rect, author))
  expect(first?.id).not.toBe(second?.id)
  // `toBe` compares arrays by identity. Equal colours are fine, but one array in two records would
  // let a change to one recolour the other.
  expect(first?.color).not.toBe(second?.color)
})
