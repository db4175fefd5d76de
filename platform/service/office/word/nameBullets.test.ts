import { expect, test } from 'vitest'
import { classifyPassage } from '../../documents/classifyPassage'
import { textOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { nameBullets } from './nameBullets'

test('only the sign that leads a passage is taken for a bullet, and a ticked box stays apart from an empty one', () => {
  const texts = ['\uf0b7 a', '\uf0fe b', '\uf0a8 c', 'd \uf0b7']
  const body = texts.map((text) => classifyPassage(tokenizeNode(0, [{ text }]), false))
  nameBullets({ body, page_header: [], page_footer: [], pages: [] })
  expect(body.map(({ tokens }) => textOf(tokens))).toEqual(['• a', '☑ b', '☐ c', 'd \uf0b7'])
})
