import type { ElementBlockInfo } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { getParagraphKey, withSingleSpaces } from './paragraphRecords'

const around: ElementBlockInfo = { type: 'PARAGRAPH', outline: [70, 530, 530, 610] }

test.each<{ name: string; blocks: ElementBlockInfo[]; key: string }>([
  { name: "the host's id of the block around it", blocks: [{ ...around, uuid: 'own' }], key: 'own' },
  { name: 'its place, when that block has no id', blocks: [around], key: '3-72-540-523-601' },
  {
    name: 'its place, when another block only reaches into it',
    blocks: [{ ...around, outline: [70, 500, 530, 560], uuid: 'above' }],
    key: '3-72-540-523-601',
  },
])('a paragraph goes by $name', ({ blocks, key }) => {
  expect(getParagraphKey(4, [72.4, 540.9, 523.2, 601.7], blocks)).toBe(key)
})

test.each([
  { record: ['bear all  costs of  it', 'bear  costs of  it'], edited: 'bear costs of it' },
  { record: ['bear all costs of it', 'bear all costs.  It'], edited: 'bear all costs.  It' },
] as const)('the record of $record fits the page, which has single spaces', ({ record, edited }) => {
  const pageText = 'bear all costs of it'
  expect(withSingleSpaces(record, pageText)).toEqual([pageText, edited])
})
