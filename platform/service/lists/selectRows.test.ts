import { expect, test } from 'vitest'
import { ListQuery, selectRows } from './selectRows'

const rows = [
  { id: 1, type: 1, parent: -1, name1: '租赁.pdf' },
  { id: 2, type: 2, parent: -1, name1: '去年' },
  { id: 3, type: 1, parent: 2, name1: '租赁.pdf' },
  { id: 4, type: 1, parent: 2, name1: '采购.pdf' },
  { id: 5, type: 1, parent: -1, name1: 'Entwürfe.pdf'.normalize('NFD') },
].map((row) => ({ ...row, status: 3 }))

test.each<{ name: string; query: ListQuery; top: number[]; inside: number[] }>([
  { name: 'batches only', query: { type: 2 }, top: [2], inside: [4, 3] },
  { name: "the folder's name", query: { fname: '去年' }, top: [2], inside: [4, 3] },
  { name: 'a document inside the folder', query: { fname: ' 采购 ' }, top: [2], inside: [4] },
  { name: 'a document inside and outside', query: { search: '租赁' }, top: [2, 1], inside: [3] },
  { name: 'the number of a comparison inside the folder', query: { cmp_id: 4 }, top: [2], inside: [4] },
  { name: 'a name with its accents apart', query: { fname: 'entwürfe' }, top: [5], inside: [] },
  { name: 'a name that is nowhere', query: { fname: '保密' }, top: [], inside: [] },
])('the list and its sub-list under one search: $name', ({ query, top, inside }) => {
  const found = (parent?: number) => selectRows(rows, { ...query, parent }).items.map(({ id }) => id)
  expect([found(), found(2)]).toEqual([top, inside])
})

test('up to 1,000 users can be named, and each owner is held against the names once', () => {
  let looks = 0
  const owned = [1, 2, 3, 4, 5, 6].map((id) => ({
    ...{ id, type: 1, parent: -1, status: 3, uid: id % 2 },
    get nickname() {
      looks++
      return ['张三', '李四'][id % 2]
    },
  }))
  const namesOf = (count: number) => ({ uname: Array(count).fill('李四') })
  expect(selectRows(owned, ListQuery.parse(namesOf(1000))).items.map(({ id }) => id)).toEqual([5, 3, 1])
  expect(looks).toBe(2)
  expect(() => ListQuery.parse(namesOf(1001))).toThrow()
})
