import type { AnnotationData } from '@viewer/core/annotationRecords'
import { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { AnnotationManager } from './AnnotationManager'

function record(id: string, fields: Partial<AnnotationData> = {}): AnnotationData {
  return { id, annotationType: AnnotationType.Square, subtype: 'Square', rect: [0, 0, 9, 9], pageNumber: 1, ...fields }
}

function setUp(...records: AnnotationData[]) {
  const manager = new AnnotationManager(new ViewerEventBus())
  for (const data of records) manager.setData(data)
  const removed: string[] = []
  manager.on('annot-removed', ({ data }) => removed.push(data.id))
  return { manager, removed, ids: () => manager.filter().map(({ data }) => data.id) }
}

test('a record stored again keeps its place, and is announced with the flags it was stored with', () => {
  const { manager, ids } = setUp(record('a'), record('b'))
  const events: unknown[] = []
  manager.on('annot-updated', (event) => events.push(event))
  const moved = record('a', { pageNumber: 2 })
  manager.setData(moved, false)
  expect(ids()).toEqual(['a', 'b'])
  expect(manager.getByPage(2)[0].data).toBe(moved)
  expect(events).toEqual([{ data: moved, triggerRemote: false, forceRender: true }])
})

test.each([
  {
    name: 'its replies, then its popup',
    records: [record('a', { popupId: 'p', replyIds: ['r1', 'gone', 'r2'] }), record('p'), record('r2'), record('r1')],
    order: ['a', 'r1', 'r2', 'p'],
  },
  {
    name: 'its parts on other pages first',
    records: [
      record('first', { popupId: 'p', replyIds: ['r'] }),
      record('a', { popupId: 'p' }),
      record('last', { popupId: 'p' }),
      record('p'),
      record('r'),
    ],
    order: ['first', 'r', 'last', 'a', 'p'],
  },
  {
    name: 'replies that answer each other in a circle',
    records: [record('a', { replyIds: ['b', 'a'] }), record('b', { replyIds: ['a'] })],
    order: ['a', 'b'],
  },
])('an annotation is removed with $name, each announced once', ({ records, order }) => {
  const { manager, removed, ids } = setUp(...records, record('other', { popupId: 'q' }))
  expect([manager.remove('a'), manager.remove('a')]).toEqual([true, false])
  expect(removed).toEqual(order)
  expect(ids()).toEqual(['other'])
})

test('an annotation can still be found while its replies are removed', () => {
  const { manager } = setUp(record('a', { replyIds: ['r'] }), record('r', { inReplyTo: 'a' }))
  let parentFound = false
  manager.on('annot-removed', ({ data }) => {
    if (data.inReplyTo) parentFound = manager.has(data.inReplyTo)
  })
  manager.remove('a')
  expect(parentFound).toBe(true)
})

test.each([
  { type: 'diff-box', left: ['plain', 'line'] },
  { type: 'Square', left: ['line'] },
])('removing the type $type leaves $left', ({ type, left }) => {
  const { manager, ids } = setUp(
    record('plain'),
    record('custom', { customType: 'diff-box' }),
    record('line', { subtype: 'Line' }),
  )
  manager.removeByType(type)
  expect(ids()).toEqual(left)
})
