import { expect, test } from 'vitest'
import { matchFileNames } from './matchFileNames'

test('equal names are paired first, similar ones next, and strangers not at all', () => {
  const left = ['采购合同v1.pdf', '采购合同.pdf', 'old/tender.pdf', '报价.pdf']
  const right = ['采购合同.pdf', 'new/Tender.docx', '采购合同v2.pdf', '章程.pdf']
  expect(matchFileNames(left, right)).toEqual([
    ['采购合同v1.pdf', '采购合同v2.pdf'],
    ['采购合同.pdf', '采购合同.pdf'],
    ['old/tender.pdf', 'new/Tender.docx'],
  ])
})
