import { expect, test } from 'vitest'
import { countLines } from './countLines'

test.each([
  { name: 'an amount', text: '1,198,000.00', width: 24, lines: 1 },
  { name: 'eleven Chinese characters', text: '数控车床及自动送料装置', width: 24, lines: 1 },
  { name: 'one character too many', text: '数控车床及自动送料装置等', width: 24, lines: 2 },
  { name: 'rare ones, in quotation marks', text: '“𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷”', width: 24, lines: 2 },
  { name: 'a word goes to the next line whole', text: 'Delivery within 45 days', width: 16, lines: 2 },
  { name: 'a word that no line holds', text: 'https://example.com/annexes/price-list.pdf', width: 16, lines: 3 },
  { name: 'paragraphs, one of them empty', text: '甲方\n\n乙方', width: 24, lines: 3 },
])('$name: $lines', ({ text, width, lines }) => {
  expect(countLines(text, width)).toBe(lines)
})
