/*
 * Checks the conversion of viewer records to the engine's object map and back, and how missing,
 * hidden or unreadable entries are treated. The helper write turns records into a converted map
 * with one page, which readPageAnnotations then reads as a whole. The helper read converts a
 * single dictionary with an empty map around it, so it suits fields that need no parent or popup.
 */
import type { EngineAnnotationObjects, EnginePageRecord } from '@engine/EngineAnnotationObjects'
import { expect, test } from 'vitest'
import type { AnnotationData } from '../annotationRecords'
import { AnnotationType, BorderStyle, type Rect } from '../viewerUtils'
import {
  type AnnotationDictionary,
  colorToHex,
  readPageAnnotations,
  toAnnotationData,
  toEngineAnnotationObjects,
} from '.'

const VIEW: Rect = [0, 0, 612, 792]
const name = (data: string) => ({ _type: 4, data })
const numbers = (...values: number[]) => ({ _type: 5, data: values.map((data) => ({ _type: 2, data })) })

function record(id: string, annotationType: AnnotationType, fields: Partial<AnnotationData> = {}): AnnotationData {
  return { id, annotationType, rect: [10, 20, 30, 40], pageNumber: 2, ...fields }
}

/**
 * Annots lists ids while the records sit under key0, key1 and so on, so reading back works only if
 * the conversion files each dictionary under its record's id. Records at odd positions go in as
 * JSON text, the other form that the map may hold. The first view belongs to page 1: used by
 * mistake, it would turn y 20 into 1 - 20 = -19 instead of 792 - 20 = 772.
 */
function write(...records: AnnotationData[]): EngineAnnotationObjects {
  const page: EnginePageRecord = { Type: 'Page', page: 1, pageId: 'page_1', Annots: [], qel_annots: [] }
  page.Annots = records.map(({ id }) => id)
  const entries = records.map((data, index) => [`key${index}`, index % 2 ? JSON.stringify(data) : data])
  return toEngineAnnotationObjects({ objects: { page_1: page, ...Object.fromEntries(entries) } }, [[0, 0, 1, 1], VIEW])
}

const read = (dictionary: AnnotationDictionary) =>
  toAnnotationData({ Subtype: name('Link'), ...dictionary }, 1, VIEW, {})

test('a record is written in PDF space, with defaults for what it lacks', () => {
  // The y values become 792 - 20 = 772 and 792 - 40 = 752, and red becomes 255 / 255 = 1. Width 1,
  // no dashes and style S stand in for the missing border.
  const { square } = write(record('square', AnnotationType.Square, { color: [255, 0, 0, 0.5] })).objects
  expect(square).toMatchObject({
    Subtype: name('Square'),
    Rect: numbers(10, 772, 30, 752),
    C: numbers(1, 0, 0),
    BS: { _type: 6, data: { W: { data: 1 }, D: numbers(), S: name('S') } },
  })
  // toMatchObject ignores surplus keys, so entries left behind as undefined have to be looked for
  // separately.
  expect(Object.values(square)).not.toContain(undefined)
  expect(square).not.toHaveProperty('M')
})

test('a record comes back as it was written', () => {
  const corners = [1, 2, 3, 4].map((x) => ({ x, y: x * 10 }))
  // The dates are whole seconds, since a PDF date text has no room for milliseconds. The colour
  // has three numbers, so CA comes back as given; a fourth would replace it.
  const original = record('all', AnnotationType.Line, {
    color: [72, 145, 243],
    borderStyle: { width: 2, style: BorderStyle.D, dashArray: [3, 1] },
    creationDate: Date.UTC(2024, 1, 3, 4, 5, 6),
    modificationDate: Date.UTC(2025, 6, 1),
    titleObj: { str: '张三', dir: 'ltr' },
    contentsObj: { str: 'see 4.2', dir: 'ltr' },
    quadPoints: [corners],
    lineCoordinates: [1, 2, 3, 4],
    lineEndpoints: ['None', 'OpenArrow'],
    inkLists: JSON.stringify([corners]),
    vertices: [[5, 6]],
    CA: { _type: 2, data: 0.4 },
  })
  // The match is partial because reading adds fields that the original lacks, such as
  // hasAppearance.
  expect(readPageAnnotations(write(original), 2, VIEW)).toMatchObject([original])
})

test('threads: unknown kinds and replies without their popup are left out, the rest is ordered', () => {
  const reply = (id: string, inReplyTo: string, second: number) =>
    record(id, AnnotationType.Text, { inReplyTo, modificationDate: second * 1000 })
  // 'lost' goes because the popup of 'orphan' is not on the page, yet 'orphan' itself stays. The
  // subtype '5' must not pass for a type name, although a numeric enum has its numbers as keys
  // too. 'fieldPopup' goes along with its parent, whose subtype is not accepted.
  const objects = write(
    reply('late', 'square', 30),
    reply('early', 'square', 10),
    reply('lost', 'orphan', 20),
    record('popup', AnnotationType.Popup, { parentId: 'square' }),
    record('square', AnnotationType.Square, { popupId: 'popup' }),
    record('orphan', AnnotationType.Square, { popupId: 'missing' }),
    record('field', AnnotationType.Square, { subtype: 'Widget' }),
    record('odd', AnnotationType.Square, { subtype: '5' }),
    record('fieldPopup', AnnotationType.Popup, { parentId: 'field' }),
  )
  // Replies are sorted by date, 10 seconds before 30, but replyIds keeps the page order because it
  // is filled before the sort.
  expect(readPageAnnotations(objects, 2, VIEW)).toMatchObject([
    { id: 'square', replyIds: ['late', 'early'], hasPopup: true },
    { id: 'orphan' },
    { id: 'popup', parentType: 'Square' },
    { id: 'early', replyType: 'R' },
    { id: 'late' },
  ])
})

test('marks that a file hides are left out with their popups; a popup alone cannot be hidden', () => {
  // The reader masks the flags with 2 | 32, which is 34. For 4 | 32 = 36 the mask leaves 32, so
  // the mark is dropped; for 4 it leaves 0, so the mark is shown.
  const [hidden, printedOnly, noView] = [2, 4 | 32, 32]
  const markWithPopup = (id: string, markFlags: number, popupFlags: number) => [
    record(id, AnnotationType.Highlight, { popupId: `popup of ${id}`, annotationFlags: markFlags }),
    record(`popup of ${id}`, AnnotationType.Popup, { parentId: id, annotationFlags: popupFlags }),
  ]
  // The popup of 'shown' survives its own flag 32 because its parent's flags decide. 'state' is a
  // reply, not a popup, so its own flag removes it.
  const objects = write(
    ...markWithPopup('hidden', hidden, 0),
    ...markWithPopup('for paper', printedOnly, 0),
    ...markWithPopup('shown', 4, noView),
    record('state', AnnotationType.Text, { inReplyTo: 'shown', annotationFlags: hidden }),
  )
  expect(readPageAnnotations(objects, 2, VIEW).map(({ id }) => id)).toEqual(['shown', 'popup of shown'])
})

// 0.5 * 255 = 127.5 is cut to 127, while 0.28235 * 255 = 71.999 reaches 72 thanks to the rounding
// slack. In the CMYK case red is 1 - (0 + 0) = 1, and green and blue are 1 - (1 + 0) = 0.
test.each([
  { name: 'RGB', stored: [0.5, 0.28235, 1], color: [127, 72, 255] },
  { name: 'grey', stored: [0.5], color: [127, 127, 127] },
  { name: 'CMYK', stored: [0, 1, 1, 0], color: [255, 0, 0] },
  { name: 'transparent', stored: [], color: undefined },
])('a colour stored as $name', ({ stored, color }) => {
  expect(read({ C: numbers(...stored) }).color).toEqual(color)
})

test.each([
  ['www.example.com/a', 'http://www.example.com/a'],
  ['javascript:alert(1)', undefined],
])('a link to %s', (address, url) => {
  // unsafeUrl keeps the address as stored even when no valid url can be made from it.
  const link = read({ A: { _type: 6, data: { S: name('URI'), URI: { _type: 3, data: address } } } })
  expect([link.unsafeUrl, link.url]).toEqual([address, url])
})

// 04:05:06 at +08'00' is 20:05:06 UTC on the day before, and month 1 of Date.UTC is February. An M
// that is present but unreadable does not fall back to CreationDate.
test.each([
  { name: 'missing is the creation date', M: '', date: Date.UTC(2024, 1, 2, 20, 5, 6) },
  { name: 'nobody can read is none', M: 'yesterday', date: undefined },
])('a modification date that $name', ({ M, date }) => {
  const dates = read({ M: { _type: 3, data: M }, CreationDate: { _type: 3, data: "D:20240203040506+08'00'" } })
  expect(dates.modificationDate).toBe(date)
})

// Lightening 72 by 0.7 gives 72 + 0.7 * 183 = 200.1, cut to 200 or c8. The opacity 0.5 is rounded
// instead: 127.5 becomes 128, or 80.
test.each([
  [[72, 145, 243], 0, '#4891f3'],
  [[72, 145, 243], 0.7, '#c8defb'],
  [[255, 0, 0, 0.5], 0, '#ff000080'],
  [undefined, 0, null],
])('colour %j lightened by %d', (color, factor, hex) => {
  expect(colorToHex(color, factor)).toBe(hex)
})
