/*
 * Checks the nesting through a short text form in which a node's children follow its index in
 * brackets.
 */
import { expect, test } from 'vitest'
import { type BookmarkNode, buildBookmarkTree } from './buildBookmarkTree'

const outline = (nodes: BookmarkNode[]): string =>
  nodes.map(({ index, children }) => (children.length ? `${index}(${outline(children)})` : index)).join(' ')

// The position in `parents` is the record's own index: in the first case 1 and 3 name 0 as parent,
// and 2 names 1.
test.each([
  { name: 'children keep the order of the list', parents: [-1, 0, 1, 0, -1], tree: '0(1(2) 3) 4' },
  { name: 'an unknown parent makes a root', parents: [7, 8], tree: '0 1' },
  { name: 'a parent may come after its child', parents: [1, -1], tree: '1(0)' },
])('$name', ({ parents, tree }) => {
  const records = parents.map((parent, index) => ({ index, parent, page: 0, level: 0, children: [9], title: '' }))
  expect(outline(buildBookmarkTree(records))).toBe(tree)
})
