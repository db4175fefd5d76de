/*
 * Pins how a nested style becomes CSS text, down to the order of the rules.
 */
import { expect, test } from 'vitest'
import { buildStyleSheet } from './buildStyleSheet'

test('states and classes become rules of their own, and keyframes stay as they are', () => {
  const style = {
    '@keyframes': '@keyframes Blink {}',
    focus: { ':hover': { fill: 'Red' } },
    '[data-x]': { fill: 'blue' },
    strokeWidth: '2',
    opacity: 1,
  }
  // `opacity` is absent because its value is a number, and the keyframes move from first to last.
  expect(buildStyleSheet(style, '.m').replaceAll(' > svg > rect.widget-content', '').split('\n')).toEqual([
    '.m { stroke-width: 2; }',
    '.m.focus {  }',
    '.m.focus:hover { fill: Red; }',
    '.m[data-x] { fill: blue; }',
    '@keyframes Blink {}',
  ])
})
