import { expect, test } from 'vitest'
import { classifyPassage } from '../../documents/classifyPassage'
import type { ReadDocument } from '../../documents/ReadDocument'
import { textOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { nameSymbols } from './nameSymbols'

const read = (...texts: string[]): ReadDocument => ({
  body: texts.map((text) => classifyPassage(tokenizeNode(0, [{ text }]), false)),
  page_header: [],
  page_footer: [],
  pages: [],
})

test.each([
  {
    name: 'a ticked box stays apart from an empty one',
    word: 'x',
    print: ['\uf0fe b', 'c \uf0a8'],
    named: ['☑ b', 'c ☐'],
  },
  {
    name: 'an unknown sign is a bullet only before a text',
    word: 'x',
    print: ['\uf021 a', 'b \uf021'],
    named: ['• a', 'b \uf021'],
  },
  { name: 'a glad face stays apart from a sad one', word: 'x', print: ['a \uf04a', 'b \uf04c'], named: ['a ☺', 'b ☹'] },
  { name: 'a bullet, where Word has that', word: '⬥', print: ['\uf077 a', '\uf09e b'], named: ['⬥ a', '· b'] },
  { name: 'a letter, where Word has that', word: 'ω', print: ['\uf077 = 5'], named: ['ω = 5'] },
  { name: 'a tick, where Word has that', word: '✓', print: ['a \uf050', 'b \uf04f'], named: ['a ✓', 'b ✗'] },
  { name: 'a sum, where Word has that', word: 'Π', print: ['a \uf050', 'b \uf0a3 5'], named: ['a Π', 'b ☐ 5'] },
])('$name', ({ word, print, named }) => {
  const document = read(...print)
  nameSymbols(document, read(word))
  expect(document.body.map(({ tokens }) => textOf(tokens))).toEqual(named)
})
