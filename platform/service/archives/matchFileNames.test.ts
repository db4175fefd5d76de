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

test('equal names go with the folder that is most like theirs', () => {
  const left = ['北京/合同.pdf', '上海/合同.pdf', '2024/报价.pdf', '2025/报价.pdf']
  const right = ['上海分公司/合同.pdf', '2025/报价.pdf', '北京分公司/合同.pdf', '2024/报价.pdf']
  expect(matchFileNames(left, right)).toEqual([
    ['北京/合同.pdf', '北京分公司/合同.pdf'],
    ['上海/合同.pdf', '上海分公司/合同.pdf'],
    ['2024/报价.pdf', '2024/报价.pdf'],
    ['2025/报价.pdf', '2025/报价.pdf'],
  ])
})

test('a name that macOS has written is the same name', () => {
  const ours = ['ガイド.pdf', 'バージョン.pdf']
  const theirs = ours.map((name) => name.normalize('NFD'))
  expect(matchFileNames(ours, theirs)).toEqual(ours.map((name, index) => [name, theirs[index]]))
})
