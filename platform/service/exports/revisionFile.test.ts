import { makeDocx, table } from '@tests/fixtures/makeDocx'
import { expect, test } from 'vitest'
import { renderWord } from '../office/renderDocument'
import { revise } from '../office/revision/revise'
import { readWord } from '../office/word/readWord'
import { revisionFile } from './revisionFile'

test('in the revision document the columns of a price table are as wide as in the documents', async () => {
  const grid = '<w:tblGrid><w:gridCol w:w="700"/><w:gridCol w:w="3000"/><w:gridCol w:w="1500"/></w:tblGrid>'
  const [left, right] = [
    [['1', '加工中心', '1,198,000.00']],
    [
      ['1', '加工中心', '1,268,000.00'],
      ['2', '冷却塔', '96,500.00'],
    ],
  ].map((rows) => renderWord(readWord(makeDocx(table(...rows).replace('<w:tr>', `${grid}$&`)), 'a.docx')))
  const revision = await revisionFile(revise(left, right), new Date(0))
  expect(readWord(revision, 'a.docx').body[0]).toMatchObject({ columnEdges: [0, 35, 185, 260] })
})
