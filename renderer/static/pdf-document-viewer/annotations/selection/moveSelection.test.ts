/*
 * Checks what each arrow key makes of an anchor and a head, with and without Shift, on plain
 * numbers. Null stands for a key that changes nothing.
 */
import { expect, test } from 'vitest'
import { moveSelection } from './moveSelection'

// A page of 10 characters, whose lines have their stops at 1, 4 and 8.
test.each([
  { name: 'Right moves a caret', keys: 'Right', from: [4, 4], to: [5, 5] },
  { name: 'a caret gets behind the last character', keys: 'Right', from: [9, 9], to: [10, 10] },
  { name: 'and no further', keys: 'Right', from: [10, 10], to: null },
  { name: 'Left stops at the start', keys: 'Left', from: [0, 0], to: null },
  { name: 'Right collapses a range to its later end', keys: 'Right', from: [6, 2], to: [6, 6] },
  { name: 'Left collapses a range to its earlier end', keys: 'Left', from: [2, 6], to: [2, 2] },
  { name: 'Shift keeps the anchor', keys: 'Shift+Left', from: [4, 4], to: [4, 3] },
  { name: 'Shift+Right leaves out the last character', keys: 'Shift+Right', from: [4, 9], to: null },
  { name: 'Shift+Left leads back from behind it', keys: 'Shift+Left', from: [10, 10], to: [10, 9] },
  { name: 'Shift+Left stops at the start', keys: 'Shift+Left', from: [4, 0], to: null },
  { name: 'Down goes to the next stop', keys: 'Down', from: [2, 4], to: [8, 8] },
  { name: 'Shift+Up moves the head to the stop before', keys: 'Shift+Up', from: [4, 4], to: [4, 1] },
  { name: 'Down on the last stop', keys: 'Down', from: [8, 8], keySteps: 2, to: null },
  { name: 'Up on the first stop', keys: 'Up', from: [1, 1], keySteps: 0, to: null },
])('$name', ({ keys, from: [anchor, head], keySteps = 1, to }) => {
  const event = { key: `Arrow${keys.replace('Shift+', '')}`, shiftKey: keys.startsWith('Shift') }
  // A plain caret may reach 10, behind the last character, but Shift+Right stops at 9.
  const context = { hasText: anchor !== head, charCount: 10, stops: [1, 4, 8] }
  // Up and Down go on from `keySteps` and not from the head: position 1 is the stop 4, so Down
  // gives 8 and Up gives 1.
  const moved = moveSelection({ anchor, head, keySteps }, event, context)
  // Only the two ends are compared, and a null result passes through as it is.
  expect(moved && [moved.anchor, moved.head]).toEqual(to)
})
