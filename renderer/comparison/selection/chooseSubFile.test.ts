import { expect, test } from 'vitest'
import { getDiffTypeDetail } from '@/store/differenceTypes'
import type { DiffBox, MultiDiffItem } from '@/store/formatDiff'
import { chooseSubFile } from './chooseSubFile'

const box = (id: string): DiffBox => ({ id, page: 0, outline: [0, 0, 9, 9], type: 'change' })
const part = (name: string) => ({ leftBoxes: [box(`left${name}`)], rightBoxes: [box(`right${name}`)] })
const entryOf = (type: string, parts: Partial<MultiDiffItem>): MultiDiffItem => ({
  id: 7,
  type,
  diffType: getDiffTypeDetail(type),
  leftFirstBox: null,
  ...parts,
})
const change = entryOf('change', { sub1_diffs: {}, sub2_diffs: part('2'), sub3_diffs: part('3') })

test('asks for the first displayed sub-file that differs when the shown one does not', () => {
  expect(chooseSubFile(change, 1, [1, 2, 3])).toEqual({ switchTo: 2 })
  expect(chooseSubFile(change, 1, [1, 3])).toEqual({ switchTo: 3 })
})

test("shows the sub-file's own boxes first, then those of the others", () => {
  expect(chooseSubFile(change, 3, [1, 2, 3])).toMatchObject({
    diff: { id: 7, leftBoxes: [{ id: 'left3' }, { id: 'left2' }], rightBoxes: [{ id: 'right3' }, { id: 'right2' }] },
  })
})

test('never switches for a check of the main document, or for sub-files that are not displayed', () => {
  const check = entryOf('faulty_wording', { sub1_diffs: { leftBoxes: [box('word')] } })
  expect(chooseSubFile(check, 2, [2])).toMatchObject({ diff: { type: 'faulty_wording', leftBoxes: [{ id: 'word' }] } })
  expect(chooseSubFile(change, 1, [1])).toMatchObject({ diff: { id: 7, rightBoxes: undefined } })
})
