import { expect, test } from 'vitest'
import { type ListQuery, selectRows } from './selectRows'

const rows = [
  { id: 1, type: 1, parent: -1, name1: '租赁.pdf' },
  { id: 2, type: 2, parent: -1, name1: '去年' },
  { id: 3, type: 1, parent: 2, name1: '租赁.pdf' },
  { id: 4, type: 1, parent: 2, name1: '采购.pdf' },
].map((row) => ({ ...row, status: 3 }))

test.each<{ name: string; query: ListQuery; top: number[]; inside: number[] }>([
  { name: 'batches only', query: { type: 2 }, top: [2], inside: [4, 3] },
  { name: "the folder's name", query: { fname: '去年' }, top: [2], inside: [4, 3] },
  { name: 'a document inside the folder', query: { fname: ' 采购 ' }, top: [2], inside: [4] },
  { name: 'a document inside and outside', query: { search: '租赁' }, top: [2, 1], inside: [3] },
  { name: 'a name that is nowhere', query: { fname: '保密' }, top: [], inside: [] },
])('the list and its sub-list under one search: $name', ({ query, top, inside }) => {
  const found = (parent?: number) => selectRows(rows, { ...query, parent }).items.map(({ id }) => id)
  expect([found(), found(2)]).toEqual([top, inside])
})
