import { expect, test } from 'vitest'
import type { Passage } from '../../documents/Passage'
import { textOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { joinSameTexts } from './joinSameTexts'

/** Paragraphs, one beside the other. */
const read = (texts: string) =>
  texts
    .split('/')
    .map((text) => tokenizeNode(0, [{ text }]))
    .filter(({ length }) => length > 0)
    .map((tokens): Passage => ({ kind: 'paragraph', tokens, numbering: 0 }))

test.each([
  {
    name: 'lines that recur for each party, one paragraph in the print',
    pairs: ['Name/Date | Name Date Name Date', 'Name |', 'Date |'],
    joined: ['Name/Date/Name/Date | Name Date Name Date'],
  },
  {
    name: 'one of them is taken for the next one',
    pairs: ['Done | Done end', 'end | end', 'end |', 'Menu | Menu'],
    joined: ['Done/end/end | Done end/end', 'Menu | Menu'],
  },
  {
    name: 'the last of them is gone',
    pairs: ['Name/Date | Name Date Name', 'Name |', 'Date |'],
    joined: ['Name/Date/Name | Name Date Name', 'Date |'],
  },
  { name: 'one of them is another', pairs: ['Name/Date | Name Date Name Place', 'Name |', 'Date |'] },
  { name: 'they change places', pairs: ['Name | ', 'Date | Date', ' | Name'] },
])('$name', ({ pairs, joined = pairs }) => {
  const counterparts = pairs.map((pair) => {
    const [left, right] = pair.split('|').map(read)
    return { left, right }
  })
  const spell = (side: Passage[]) => side.map(({ tokens }) => textOf(tokens).trim()).join('/')
  const found = joinSameTexts(counterparts).map(({ left, right }) => `${spell(left)} | ${spell(right)}`)
  expect(found.map((pair) => pair.trim())).toEqual(joined.map((pair) => pair.trim()))
})
