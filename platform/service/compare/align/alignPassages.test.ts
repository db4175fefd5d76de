import { fillerParagraphs } from '@tests/fixtures/typeset'
import { expect, test } from 'vitest'
import { classifyPassage } from '../../documents/classifyPassage'
import type { Passage } from '../../documents/Passage'
import { tokenizeNode } from '../../documents/tokenize'
import { alignPassages } from './alignPassages'

const TEXTS = fillerParagraphs(26, 5, 40)

/** A capital is a paragraph, the small letter its edited version; "-" is a short passage that recurs. */
function toPassage(name: string, index: number): Passage {
  const whole = TEXTS[name.toUpperCase().charCodeAt(0) - 65]
  const text = name === '-' ? '本条删除' : name < 'a' ? whole : `${whole.slice(0, 20)}改${whole.slice(21)}`
  return classifyPassage(tokenizeNode(index, [{ text }]), false)
}

/** "left:right" for each pair, after making sure that each passage is there once and in its order. */
function align(leftNames: string, rightNames: string): string[] {
  const [left, right] = [leftNames, rightNames].map((names) => [...names].map(toPassage))
  const pairs = alignPassages(left, right)
  expect(pairs.flatMap((pair) => pair.left.map((passage) => left.indexOf(passage)))).toEqual([...left.keys()])
  expect(pairs.flatMap((pair) => pair.right.map((passage) => right.indexOf(passage)))).toEqual([...right.keys()])
  const spell = (passages: Passage[], names: string) =>
    passages.map(({ tokens }) => names[tokens[0].node?.id ?? 0]).join('')
  return pairs.map((pair) => `${spell(pair.left, leftNames)}:${spell(pair.right, rightNames)}`)
}

test.each([
  { name: 'two edited paragraphs trade places', left: 'ABCD', right: 'AcbD', paired: ['A:A', /B:b|C:c/, 'D:D'] },
  { name: 'a paragraph moves far', left: 'ABCD', right: 'BCDA', paired: ['B:B', 'C:C', 'D:D'] },
  { name: 'short passages cross a paragraph', left: '---A', right: 'A---', paired: ['A:A'] },
  { name: 'short passages cross an edited paragraph', left: '---A', right: 'a---', paired: ['A:a'] },
  { name: 'one of several equal ones is edited', left: 'AAAA', right: 'AaAA', paired: ['A:A', 'A:a', 'A:A', 'A:A'] },
  {
    name: 'one of several equal ones is edited, and below the next heading there is one more',
    left: 'AAABAA',
    right: 'AaABAAA',
    paired: ['A:A', 'A:a', 'A:A', 'B:B', 'A:A', 'A:A'],
  },
])('$name', ({ left, right, paired }) => {
  const found = align(left, right).filter((pair) => /^.+:.+$/.test(pair))
  expect(found).toEqual(paired.map((pair) => expect.stringMatching(pair)))
})

test('thousands of equal passages still pair up around a few that are new', () => {
  const pairs = align('-'.repeat(3000), `${'-'.repeat(1000)}ABC${'-'.repeat(2000)}`)
  expect(pairs.filter((pair) => pair !== '-:-')).toEqual([':A', ':B', ':C'])
})

test('of thousands of equal passages two are replaced, and what stood above them is gone', () => {
  const pairs = align(`A${'-'.repeat(3000)}`, `${'-'.repeat(1000)}B${'-'.repeat(900)}C${'-'.repeat(1098)}`)
  expect(pairs.filter((pair) => pair !== '-:-')).toEqual(['A:', '-:B', '-:C'])
})
