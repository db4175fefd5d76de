import { expect, test } from 'vitest'
import { classifyPassage } from '../../documents/classifyPassage'
import { tokenizeNode } from '../../documents/tokenize'
import { comparePassages } from '../comparePassages'

const TEXT = '任何一方因上述事由而受影响的，应当立即通知对方，并提供有关证明。'
const OTHERS = ['甲方在验收合格后支付合同价款。', '乙方在收到价款后开具发票。', '货物由乙方运至甲方的仓库。']

/** The kind of each difference, "-" for one that no choice leaves out. The first text of both may look like a title. */
function kindsOf(left: string[], right: string[], looksLikeTitle = false): string[] {
  const [a, b] = [left, right].map((texts) =>
    texts.map((text, index) => classifyPassage(tokenizeNode(index, [{ text }]), looksLikeTitle && index === 0)),
  )
  return comparePassages(a, b, {}).flatMap(({ changes }) => changes.map(({ subType = '-' }) => subType))
}

test.each([
  ['第八条 不可抗力', '第八条 不可抗力事件'],
  ['第四条 甲方的一般义务', '第四条 甲方的义务'],
  ['Article 9 Force majeure', 'Article 9 Force majeure events'],
])('the change of a title, from %s to %s, is one', (left, right) => {
  expect(kindsOf([left, TEXT], [right, TEXT])).toEqual(['chapter_title_replace'])
  expect(kindsOf([left, TEXT], [TEXT])).toEqual(['chapter_title_delete'])
})

test.each([
  { left: '第１章　総則', right: '第１章　通則', kind: 'chapter_title_replace' },
  { left: '第１　趣旨', right: '第１　目的', kind: 'chapter_title_replace' },
  { left: '第１回　変更契約書', right: '第２回　変更契約書', kind: '-' },
  { left: '令和６年度　事業計画', right: '令和７年度　事業計画', kind: '-' },
  { left: '２０２６　年度　事業計画', right: '２０２７　年度　事業計画', kind: '-' },
])('of full-width figures only a number of chapters makes no term of a title: "$left"', ({ left, right, kind }) => {
  expect(kindsOf([left, TEXT], [right, TEXT], true)).toEqual([kind])
})

test.each([
  ['第七条 租金每月叁仟元整', '第七条 租金每月伍仟元整'],
  ['第七条 租期三年', '第七条 租期五年'],
  ['第七条 租期３年', '第七条 租期５年'],
  ['第九条 可以转租', '第九条 不可以转租'],
  ['第六条 运费由甲方承担', '第六条 运费由乙方承担'],
  ['Article 9 Subletting is allowed', 'Article 9 Subletting is not allowed'],
  ['Article 7 Term of three years', 'Article 7 Term of five years'],
])('the change of what a clause without a full stop states, from %s to %s, is none of a title', (left, right) => {
  expect(kindsOf([left, TEXT], [right, TEXT])).toEqual(['-'])
  expect(kindsOf([left, TEXT], [TEXT])).toEqual(['-'])
})

test('a line with no text below it is a clause by itself', () => {
  const clauses = (text: string) => [`第五条 ${text}`, '第六条 货到付款', '第七条 争议解决', TEXT]
  expect(kindsOf(clauses('适用香港法律'), clauses('适用英国法律'))).toEqual(['-'])
  expect(kindsOf(['第二章 交付', ...clauses('验收')], ['第二章 货物交付', ...clauses('验收')])).toEqual([
    'chapter_title_replace',
  ])
})

test.each(['第#条 ', '#、', '#. ', '6.#. ', '（#）', 'Article # '])(
  'clauses that go on counting as "%s" are renumbered',
  (sign) => {
    const numbered = (texts: string[]) =>
      texts.map((text, index) => sign.replace('#', /[第（]/.test(sign) ? '一二三四'[index] : `${index + 1}`) + text)
    const [first, ...others] = OTHERS
    expect(kindsOf(numbered([first, ...others]), numbered([first, TEXT, ...others]))).toEqual([
      '-',
      'chapter_numeral',
      'chapter_numeral',
    ])
  },
)

test('dates that follow each other number no clauses', () => {
  const instalments = (from: number) =>
    ['Erste Rate', 'Zweite Rate', 'Schlussrate'].map((text, index) => `1.${from + index}. ${text}`)
  expect(kindsOf([...instalments(3), TEXT], [...instalments(5), TEXT])).toEqual(['-', '-', '-'])
})

test.each([
  ['10.50 USD are due on signing.', '12.50 USD are due on signing.'],
  ['(10) USD are due on signing.', '(12) USD are due on signing.'],
  ['3.5 Zimmer sind vermietet.', '4.5 Zimmer sind vermietet.'],
  ['2.5 million USD are due on signing.', '3.5 million USD are due on signing.'],
  ['6.1. 2026 ist der erste Tag der Miete.', '6.2. 2026 ist der erste Tag der Miete.'],
  ['6.1. beginnt die Miete.', '8.1. beginnt die Miete.'],
  ['30. June is the last day of the lease.', '29. June is the last day of the lease.'],
  ['第五条约定的违约金由乙方承担。', '第六条约定的违约金由乙方承担。'],
  ['三、四号楼归乙方使用。', '二、四号楼归乙方使用。'],
])('an amount, a date or a reference at the start of a paragraph is no number of it: %s', (left, right) => {
  const among = (text: string) => ['3. 付款', '第三条 付款', text, '4. 交货', '第四条 交货', TEXT]
  expect(kindsOf([TEXT, left], [TEXT, right])).toEqual(['-'])
  expect(kindsOf(among(left), among(right))).toEqual(['-'])
})
