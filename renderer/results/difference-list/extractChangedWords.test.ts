import { expect, test } from 'vitest'
import { extractChangedWords } from './extractChangedWords'

test.each([
  { left: '预算241.71万元', right: '预算214.71万元', shown: ['241.71万', '214.71万'] },
  { left: '120万', right: '120', shown: ['120万', '120'] },
  { left: '3千克，赚(USD 500)', right: '5千克，赚USD 500', shown: ['3 ... (USD 500)', '5 ... USD 500'] },
  { left: '1,200,000 at -5%', right: '1,300,000 at 5%', shown: ['1,200,000 ... -5%', '1,300,000 ... 5%'] },
  { left: 'a total of 1,920,00 0', right: 'a total of 2,400,00 0', shown: ['1,920,00 0', '2,400,00 0'] },
  { left: '第3-5页，3%-5%', right: '第3-6页，3%-8%', shown: ['3-5 ... 3%-5%', '3-6 ... 3%-8%'] },
  {
    left: '十五日内付百分之三点五',
    right: '三十日内付百分之五',
    shown: ['十五 ... 百分之三点五', '三十 ... 百分之五'],
  },
  { left: '壹佰貳拾參萬元整', right: '壹佰伍拾參萬元整', shown: ['壹佰貳拾參萬', '壹佰伍拾參萬'] },
  {
    left: '于2026年3月25日前、5天内',
    right: '于2026年4月2日前、7天内',
    shown: ['2026年3月25日 ... 5', '2026年4月2日 ... 7'],
  },
  { left: '叁元柒角捌分', right: '叁元捌角柒分', shown: ['叁元柒角捌分', '叁元捌角柒分'] },
  {
    left: '损失△500，翌月、千分の三',
    right: '损失500，翌々月、万分の三',
    shown: ['△500 ... 翌 ... 千分の三', '500 ... 翌々 ... 万分の三'],
  },
  { left: '500 万元，附件1 万科', right: '500 亿元，附件2 万科', shown: ['500 万 ... 1', '500 亿 ... 2'] },
  { left: '5千瓦时，10千伏安装', right: '6千瓦时，35千伏安装', shown: ['5 ... 10', '6 ... 35'] },
  { left: '付3千万货款，5万千瓦时', right: '付5百万货款，5亿千瓦时', shown: ['3千万 ... 5万', '5百万 ... 5亿'] },
  { left: '4万兆光口，A-101 A-102', right: '2万兆光口，A-101 A-105', shown: ['4 ... A-102', '2 ... A-105'] },
  { left: '签字：张　三', right: '签字：李　四', shown: ['张　三', '李　四'] },
  { left: 'for seven years', right: 'for five full years', shown: ['seven', 'five full'] },
  { left: "the Seller can't", right: 'the Seller can', shown: ["can't", 'can'] },
  { left: '甲方应当付款', right: '乙方应付款', shown: ['甲 ... 当', '乙'] },
  { left: '甲乙', right: '乙甲', shown: ['甲', '甲'] },
  // nothing in common but blanks
  { left: 'development tools', right: 'what helps us', shown: ['development tools', 'what helps us'] },
  // one blank more, and the same word behind it
  { left: 'Fee:  five EUR net', right: 'Fee: five EUR gross', shown: [' ... net', 'gross'] },
  { left: '甲 乙', right: '甲乙', shown: [' 乙', '乙'] },
  { left: '', right: 'all new', shown: ['', 'all new'] },
  { left: 'same 10', right: 'same 10', shown: ['', ''] },
])('$left against $right', ({ left, right, shown }) => {
  expect(extractChangedWords(left, right)).toEqual({ leftText: shown[0], rightText: shown[1] })
})
