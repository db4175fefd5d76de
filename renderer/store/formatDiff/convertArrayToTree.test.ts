/*
 * Builds flat outlines from a compact notation, nests them and writes the trees back as text for
 * comparison.
 */
import { expect, test } from 'vitest'
import { convertArrayToTree, type OutlineNode } from './convertArrayToTree'

const write = (nodes: OutlineNode<{ title: string }>[]): string =>
  nodes.map(({ title, children }) => (children.length ? `${title}(${write(children)})` : title)).join(' ')

// An entry is its title, its level and "+" when it announces children.
test.each([
  { flat: 'A1+ B2+ C3 D2 E1', tree: 'A(B(C) D) E' },
  { flat: 'A1+ B2 C3 D2 E1', tree: 'A(B D) E' },
  { flat: 'A1+ B2+ C3+ D1+ E2', tree: 'A(B(C)) D(E)' },
  { flat: 'A2 B1+ C3 D1', tree: 'B D' },
])('$flat gives $tree, a second time too', ({ flat, tree }) => {
  const list = flat
    .split(' ')
    .map(([title, level, more]) => ({ title, level: Number(level), children: more ? [0] : [] }))
  // The first call replaces children in place, so the second starts from subtrees instead of the
  // [0] markers and must still nest alike.
  expect([write(convertArrayToTree(list)), write(convertArrayToTree(list))]).toEqual([tree, tree])
})
