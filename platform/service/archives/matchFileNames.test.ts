import { range, zip } from 'lodash-es'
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

test.each([
  ['2026-11-30 合同N.docx', '2026-12-31 合同N.docx'],
  ['合同N.docx', '合同0N-盖章扫描件.pdf'],
])('the eleventh contract is no first one, whatever else has changed: %s, %s', (...names) => {
  const [ours, theirs] = names.map((name) => range(1, 13).map((number) => name.replace('N', `${number}`)))
  expect(matchFileNames(ours, theirs)).toEqual(zip(ours, theirs))
})

test('a contract that alone has been signed or revised still belongs to the one that it was', () => {
  const ours = range(1, 13).map((number) => `合同${number}.docx`)
  const theirs = ours.with(2, '合同3-已盖章扫描件.pdf').with(4, '合同5（修订稿）.docx').with(8, '合同9_v3.docx')
  expect(matchFileNames(ours, theirs)).toEqual(zip(ours, theirs))
  const withAnnexes = ['采购合同.docx', '采购合同附件1.docx', '采购合同附件2.docx']
  const signed = withAnnexes.with(0, '采购合同（签署版）.docx')
  expect(matchFileNames(withAnnexes, signed)).toEqual(zip(withAnnexes, signed))
})

test('a signed copy is nearer than the next month', () => {
  const theirs = ['2月工资表.xlsx', '1月工资表(1).xlsx']
  expect(matchFileNames(['1月工资表.xlsx'], theirs)).toEqual([['1月工资表.xlsx', theirs[1]]])
})

test.each(['补充协议', '国内出差申请单'])(
  'attachments that have another number, since one was added before them, are known by their titles: %s',
  (added) => {
    const titles = ['出差申请单', '费用报销单', '出差费用报销单']
    const [ours, theirs] = [1, 2].map((first) => titles.map((title, index) => `附件${first + index} ${title}.docx`))
    expect(matchFileNames(ours, [`附件1 ${added}.docx`, ...theirs])).toEqual(zip(ours, theirs))
  },
)

test.each([
  { every: 'bidder', ours: '远航科技', theirs: '宏达建设' },
  { every: 'state', ours: 'draft', theirs: 'final' },
])('what every name of one folder has parts no pairs: a $every', ({ ours, theirs }) => {
  const parts = ['商务标', '技术标', '报价单', '合同1', '合同2', '合同2-附件']
  const [left, right] = [ours, theirs].map((every) => parts.map((part) => `${part}-${every}.pdf`))
  expect(matchFileNames(left, right)).toEqual(zip(left, right))
})

test('a contract that has ended is not compared with one that is new', () => {
  const [ours, theirs] = ['甲乙丙丁', '乙丙丁戊'].map((firms) => [...firms].map((firm) => `${firm}公司采购合同.docx`))
  expect(matchFileNames(ours, theirs)).toEqual(ours.slice(1).map((name) => [name, name]))
  const [sold, bought] = ['Stark Metals', 'Oak & Sons'].map((firm) => `${firm} Price List.docx`)
  const kept = 'Globex Price List.docx'
  expect(matchFileNames([kept, sold], [kept, bought])).toEqual([[kept, kept]])
})
