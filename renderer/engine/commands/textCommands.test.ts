import { openInEngine } from '@tests/fixtures/openInEngine'
import { expect, test } from 'vitest'

/**
 * Characters 12 points wide from x 72, on the baselines 72 and 90. The first line has the indexes 0 to 5 and
 * its end 6, the second 7 to 12 and the paragraph's end 13; the bold word far below begins at 14.
 */
const open = () =>
  openInEngine({
    pages: [
      {
        lines: ['甲方付款。乙', '方按时交货。'],
        texts: [{ text: 'Annex', x: 72, y: 400, size: 20, bold: true, color: [255, 0, 0] }],
      },
    ],
  })

test('gives the text of a run of characters', async () => {
  const { run } = await open()
  expect(run('getCharCount', 0)).toBe(20)
  expect(run('getTextContent', 0, 4, 5)).toBe('乙方按')
  expect(run('getTextContent', 0, 4, 5, true)).toBe('乙\n方按')
  expect(run('getTextContent', 0, 99, 14)).toBe('Annex\n')
  expect([run('getTextContent', 0, 0, 3), run('getTextContent', 0, -2, 3)]).toEqual(['', ''])
})

test.each(['getTextRects', 'getCharRects'] as const)('%s gives boxes from the top left of the page', async (name) => {
  const { run } = await open()
  const [first, second, ...rest] = run(name, 0, 2, 8)
  expect([first[0], first[2], second[0], second[2]]).toEqual([84, 96, 96, 108].map((x) => expect.closeTo(x, 0)))
  expect(first[1]).toBeLessThan(82)
  expect(first[3]).toBeGreaterThan(90)
  expect(rest).toEqual([])
  expect([run(name, 0, 5, 18).length, run(name, 0, 5, 99).length, run(name, 0, 0, 0).length]).toEqual([2, 0, 0])
})

test('finds characters by their place', async () => {
  const { run } = await open()
  expect(run('getCharIndexNearPoint', 0, 100, 86, 10, 10)).toEqual([9, 9])
  expect(run('getCharIndexNearPoint', 0, 400, 600, 10, 10)).toEqual([-1, -1])
  expect(run('getCharIndexInRect', 0, 84, 60, 108, 76)).toEqual([1, 2])
  expect(run('getNeighborIndexes', 0, 9, -1)).toEqual([2])
  expect(run('getNeighborIndexes', 0, 2, -1)).toEqual([])
})

test('gives the text of a rectangle, in the frame of each command', async () => {
  const { run } = await open()
  expect(run('getTextInRectWithoutLineBreak', 0, [84, 60, 108, 94])).toBe('方付按时')
  expect(run('getTextInRect', 0, [60, 842 - 380, 200, 842 - 410])).toBe('Annex')
  expect(run('getTextInRectWithoutLineBreak', 0, [0, 0, 9, 9])).toBe('')
  expect(run('getTextInRect', 0, [0, 9, 9, 0])).toBe('')
})

test('lines join in the text of a rectangle as in running text, also where it cuts them off', async () => {
  const { run } = await openInEngine({
    pages: [{ lines: ['Deliver the', 'wooden semi-', 'trailer to', '甲方', '工厂'] }],
  })
  const textUpTo = (right: number, bottom: number) => run('getTextInRectWithoutLineBreak', 0, [0, 0, right, bottom])
  expect(textUpTo(595, 842)).toBe('Deliver the wooden semi-trailer to甲方工厂')
  expect(textUpTo(112.5, 94)).toBe('Deliver wooden')
})

test('the hyphen of a word broken over two lines is a hyphen in the text of a rectangle', async () => {
  const { run } = await openInEngine({ pages: [{ lines: ['due per-', 'formance'] }] })
  expect(run('getTextInRect', 0, [60, 842 - 60, 200, 842 - 75])).toBe('due per-')
})

test('widens a character to its sentence and its block', async () => {
  const { run } = await open()
  expect(run('getExpandSentenceIndexRange', 0, 8)).toEqual([5, 14])
  expect(run('getElementBlockIndexRange', 0, 8)).toEqual([0, 14])
  expect(run('getSentenceCountInText', '甲方付款。乙方交货。')).toBe(2)
})

test("gives a character's style and its box in PDF space, or nothing", async () => {
  const { run } = await openInEngine({
    pages: [{ texts: [{ text: 'H', x: 72, y: 42, size: 20, color: [255, 0, 0] }] }],
  })
  expect(run('getCharStyle', 0, 0)).toMatchObject({ fontSize: 20, color: [255, 0, 0] })
  expect(run('getCharBox', 0, 0)).toEqual([73, 814, 85, 800].map((edge) => expect.closeTo(edge, -0.5)))
  expect([run('getCharStyle', 0, 99), run('getCharBox', 0, 99)]).toEqual([null, []])
})
