import { expect, test } from 'vitest'
import { type ContainerMark, DataStore } from './DataStore'

const box = (top: number) => ({ left: 1, top, right: 3, bottom: top + 1 })
const left: ContainerMark = { id: 0, docId: 0, pages: [10, 1], boxes: { 10: [box(4), box(6)], 1: [box(8)] } }
const right: ContainerMark = { id: 'r', docId: 'b', pages: [0] }
const plain: ContainerMark = { id: 'p', docId: 0, pages: [10], boxes: { 10: [box(2)] } }

function fillStore() {
  const store = new DataStore([plain])
  store.add([{ id: 'pair', marks: [left, right] }])
  return store
}

test.each<{ query: Parameters<DataStore['getAnnotations']>; ids: string[] }>([
  { query: [0], ids: ['0@11@p@1233', '0@2@0@1839', '0@11@0@1435', '0@11@0@1637'] },
  { query: ['0', 11], ids: ['0@11@p@1233', '0@11@0@1435', '0@11@0@1637'] },
  { query: [0, 11, 0], ids: ['0@11@0@1435', '0@11@0@1637'] },
  { query: [0, 3, 0], ids: [] },
  { query: ['b'], ids: [] },
])('the records of $query', ({ query, ids }) => {
  expect(
    fillStore()
      .getAnnotations(...query)
      .map(({ id }) => id),
  ).toEqual(ids)
})

test('the first record is that of the lowest page, and only correlations are found by their marks', () => {
  const store = fillStore()
  expect(store.getFirstAnnotations(0)).toMatchObject({ pageNumber: 2, annotationType: 5, rect: [1, 8, 3, 9] })
  expect(['r', 'p'].map((id) => store.getCorrelationsByMarkId(id).length)).toEqual([1, 0])
})
