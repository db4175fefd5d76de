/*
 * Checks how merged cells are ordered, how a selected box grows over them, and how they follow
 * when a line is added or removed. Cells are written as text, and `read` turns them into sorted
 * groups.
 */
import { expect, test } from 'vitest'
import { boxAround, groupsAfterAddedLine, groupsAfterRemovedLine, growOverGroups, sortCells } from './cellGroups'

/** "0-0 0-1 | 2-0 3-0" stands for two groups of two cells. */
const read = (text: string) => text.split(' | ').map((group) => sortCells(group.split(' ')))

// As text, "10-0" would come before "2-9".
test('cells are ordered by their numbers, not as text', () => {
  expect(sortCells(['10-0', '2-10', '2-9']).join(' ')).toBe('2,9 2,10 10,0')
})

test.each([
  { name: 'touches none', box: '0-0 0-1', groups: '1-1 1-2', grown: '0-0 0-1' },
  { name: 'cuts into one', box: '0-0 1-1', groups: '1-1 1-2 2-1 2-2', grown: '0-0 2-2' },
  { name: 'reaches a second by growing', box: '1-1 2-1', groups: '0-2 1-2 | 2-1 2-2', grown: '0-1 2-2' },
])('a dragged box that $name', ({ box, groups, grown }) => {
  expect(growOverGroups(boxAround(read(box)[0]), read(groups))).toEqual(read(grown)[0])
})

// Row 2 is itself divided, so its cell goes to both parts: as 2-0 above the line and as 3-0 below
// it.
test.each([
  { name: 'through a group divides it', dir: 'H', index: 2, before: '1-0 2-0 3-0', after: '1-0 2-0 | 3-0 4-0' },
  { name: 'before a group moves it', dir: 'V', index: 0, before: '0-1 0-2', after: '0-2 0-3' },
  { name: 'after a group leaves it', dir: 'V', index: 3, before: '0-1 0-2', after: '0-1 0-2' },
] as const)('a line added $name', ({ dir, index, before, after }) => {
  expect(groupsAfterAddedLine(read(before), index, dir)).toEqual(read(after))
})

test.each([
  { name: 'moves the groups after it', dir: 'H', index: 1, before: '0-0 0-1 | 2-0 3-0', after: '0-0 0-1 | 1-0 2-0' },
  {
    name: 'may leave groups sharing a cell',
    dir: 'V',
    index: 1,
    before: '0-0 0-1 | 0-2 0-3',
    after: '0-0 0-1 | 0-1 0-2',
  },
] as const)('a removed line $name', ({ dir, index, before, after }) => {
  expect(groupsAfterRemovedLine(read(before), index, dir)).toEqual(read(after))
})
