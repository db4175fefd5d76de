import { expect, test } from 'vitest'
import { planMarks } from './planMarks'
import { type TextChange, TextChangeType } from './TextChange'
import { computeTextChanges, mapIndexToEdited, splitEditableText } from './textChanges'

const marksOf = (before: string, after: string) => planMarks(computeTextChanges(before, after), () => 0)

test.each([
  { before: 'abc', after: 'abc', marks: [] },
  { before: '', after: '', marks: [] },
  { before: 'abcdefgh', after: 'abcXefgh', marks: ['replace 3 d X'] },
  { before: 'abcdef', after: 'abXdef', marks: ['replace 0 abc abX'] },
  { before: 'abcdefgh', after: 'abcXYZdefgh', marks: ['add 3 XYZ'] },
  { before: 'abcdefgh', after: 'abcgh', marks: ['replace 3 defgh gh'] },
  { before: 'abcdefgh', after: '', marks: ['remove 0 abcdefgh'] },
  { before: 'pay thirty days of the order', after: 'pay the order', marks: ['remove 4 thirty days of '] },
  {
    before: 'bear all costs of it now',
    after: 'bear of it soon',
    marks: ['remove 5 all costs ', 'replace 21 now soon'],
  },
  { before: 'we must buy the goods', after: 'we buy must the goods', marks: ['swap 3 must  buy '] },
  { before: '123abc456', after: '123456abc', marks: ['swap 3 abc 456'] },
  { before: '123456abcd', after: '123abcd456', marks: ['swap 3 456 abcd'] },
  { before: 'A and B', after: 'B and A', marks: ['swap 0 A B'] },
  { before: 'A---B+++C...D', after: 'X---Y+++D...C', marks: ['replace 0 A X', 'replace 4 B Y', 'swap 8 C D'] },
  { before: 'A one two B', after: 'B one, two A', marks: ['replace 0 A B', 'add 5 ,', 'replace 10 B A'] },
  { before: '😀😀😀甲乙丙丁', after: '😀😀😀😁乙丙丁', marks: ['replace 3 甲 😁'] },
  { before: 'abc😀😀def', after: 'abX😀😀Yef', marks: ['replace 0 abc😀😀def abX😀😀Yef'] },
])('"$before" to "$after"', ({ before, after, marks }) => {
  const described = marksOf(before, after).map(({ changeType, changes }) =>
    [changeType, changes[0].anchorIndexes[0], ...changes.map(({ value }) => value)].join(' '),
  )
  expect(described).toEqual(marks)
})

/** What a typesetter would make of the marks. */
function applyMarks(before: string, after: string): string {
  const chars = [...before, '']
  const put = ({ anchorIndexes: [start, end] }: TextChange, text: string) => {
    chars.fill('', start, end)
    chars[start] = text + chars[start]
  }
  for (const { changeType, changes } of marksOf(before, after).toReversed()) {
    const [first, second] = changes
    if (changeType === TextChangeType.SWAP) put(second, first.value)
    put(first, changeType === TextChangeType.ADD ? first.value : (second?.value ?? ''))
  }
  return chars.join('')
}

test('carrying out the marks gives the edited text, whatever was edited', () => {
  let seed = 1
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  const WORDS = ['a', 'b', '😀', 'cd', 'efg', '----', '.....']
  for (let round = 0; round < 5000; round++) {
    const words = Array.from({ length: 10 }, () => WORDS[random(WORDS.length)])
    const edited = [...words]
    for (let edit = random(4); edit >= 0; edit--) {
      const [from, to] = [random(10), random(10)]
      const moved = edited[from]
      edited[from] = [edited[to], '', `${moved}X`][random(3)]
      if (random(2)) edited[to] = moved
    }
    expect(applyMarks(words.join(''), edited.join('')), words.join('')).toBe(edited.join(''))
  }
})

test('a long paragraph that was written anew is one replacement', () => {
  const marks = marksOf(`第一条${'甲乙。。。'.repeat(400)}`, `第一条${'丙丁。。。'.repeat(400)}`)
  expect(marks.map(({ changes }) => changes[0].anchorIndexes)).toEqual([[3, 2000]])
})

test.each([
  { after: 'abcdefghij12345klmNnop', sides: ['left', 'right'] },
  { after: 'abcdefghij1klmNnop', sides: ['right', 'right'] },
])('a box that would run into the next mark goes left: $after', ({ after, sides }) => {
  expect(marksOf('abcdefghijklmnop', after).map((mark) => mark.addTextRectDirection)).toEqual(sides)
})

test.each([
  { before: 'abcdefgh', after: 'abcgh', index: 5, mapped: 3 },
  { before: 'abcdefgh', after: 'abcXYZdefgh', index: 4, mapped: 7 },
  { before: '123abc456', after: '123456abc', index: 4, mapped: 7 },
  { before: 'abcdefgh', after: 'abcXYZdefgh', index: 8, mapped: 8 },
])('offset $index of "$before" is $mapped in "$after"', ({ before, after, index, mapped }) => {
  expect(mapIndexToEdited(before, after, index)).toBe(mapped)
})

test.each([
  ['ab\n\n', 'ab', '\n\n'],
  ['a\nb', 'a\nb', ''],
  ['\n', '', '\n'],
])('only the closing line feeds of %j cannot be edited', (text, editableText, tailUneditableText) => {
  expect(splitEditableText(text)).toEqual({ editableText, tailUneditableText })
})
