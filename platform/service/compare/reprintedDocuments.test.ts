import { cell, makeDocx, noteReference, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { degrees, PDFDocument } from 'pdf-lib'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { renderWord } from '../office/renderDocument'
import { readWord } from '../office/word/readWord'
import { compareDocuments } from './compareDocuments'

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
}, 120_000)

const print = (text: string) => printInChromium(page, { html: `<p>${text}</p>` })
const compare = async (left: Uint8Array, right: Uint8Array) =>
  compareDocuments(await readPdf(left, 'a.pdf'), await readPdf(right, 'b.pdf'))

test('pages fitted to another sheet, turned with it, differ only where their text does, and are marked there', async () => {
  // browsers spell these characters and ligatures out, since one glyph of the font stands for several codes
  const text = '甲方自用，日期为一月，人工费用 The first office files official figures.'
  const [left, right] = [await print(text), await print(text.replace('一', '二'))]
  const sheets = await PDFDocument.create()
  const [own] = await sheets.embedPdf(right)
  const sheet = sheets.addPage([842, 595])
  sheet.drawPage(own, { x: 802, y: 30, xScale: 0.8, yScale: 0.8, rotate: degrees(90) })
  sheet.setRotation(degrees(90))

  const [plain, fitted] = [await compare(left, right), await compare(left, await sheets.save())]
  expect([summarize(plain), summarize(fitted)]).toEqual([['chars_change: 一>二'], ['chars_change: 一>二']])
  const [[x1, y1, x2, y2]] = plain.differences[0].right_box?.page0 ?? []
  expect(y2 - y1).toBeGreaterThan(12)
  const top = 802 - 0.8 * own.height
  const expected = [30 + 0.8 * x1, top + 0.8 * y1, 30 + 0.8 * x2, top + 0.8 * y2]
  expect(fitted.differences[0].right_box?.page0[0]).toEqual(expected.map((edge) => expect.closeTo(edge, 1)))
})

test('a program that spells a character as another of the same looks changes nothing', async () => {
  const [left, right] = ['甲方人民户籍，3～5日 e-mail Łódź', '甲⽅⼈⺠⼾籍，3〜5⽇ e‑mail Ło\u0301dz\u0301']
  expect(summarize(await compare(await print(left), await print(right)))).toEqual([])
})

test('words that may break anywhere differ by their letters alone, wherever they do', async () => {
  const text =
    'The landlord therefore returns the refundable deposit, notwithstanding outstanding instalments. '.repeat(9)
  const set = (own: string, width: string) =>
    print(`<div style="width: ${width}; text-align: justify">${own.replace(/\B(?=\w\w)/g, '&shy;')}</div>`)
  const changed = text.replace('refundable', 'nonrefundable')
  const result = await compare(await set(text, '60mm'), await set(changed, '72mm'))
  expect(summarize(result)).toEqual(['chars_change: refundable>nonrefundable'])
})

test('a code that is broken behind its hyphen differs by its figures alone', async () => {
  const order = await print('Order XS-<br>2431 holds.')
  const compareWith = async (code: string) => summarize(await compare(order, await print(`Order ${code} holds.`)))
  expect(await compareWith('XS-2431')).toEqual([])
  expect(await compareWith('XS-2437')).toEqual(['chars_change: XS-2431>XS-2437'])
  expect(await compareWith('XS 2431')).toEqual(['chars_change: XS-2431>XS 2431'])
})

test('lines that end at the right margin are texts of their own: none goes on behind a seal on the next page', async () => {
  const seal =
    '<svg width="90" height="90"><circle cx="45" cy="45" r="40" fill="none" stroke="red" stroke-width="4"/></svg>'
  const set = (style: string) =>
    print(`The guarantee ends on 31 December.<div style="text-align: right"><p>For the guarantor: Harbour Bank of Kingston upon Hull
      <div style="${style}">${seal}</div>Authorised agent: Margaret Ames<br>14 Harbour Street, Kingston upon Hull</div>`)
  expect(summarize(await compare(await set(''), await set('break-before: page')))).toEqual([])
})

/** A page with footnotes. */
const sheet = (text: string, ...notes: string[]) =>
  `<section style="position: relative; height: 240mm"><p>${text}
    <div style="position: absolute; bottom: 0; font-size: 9pt"><hr style="width: 50mm; margin-left: 0">${notes.map((note) => `<p>${note}`).join('')}</div></section>`

test.each([
  { name: 'in smaller type', size: '9pt' },
  { name: 'as large as the text', size: '12pt' },
])('footnotes $name on other pages change nothing, nor do they part the text behind them', async ({ size }) => {
  const [rent, act] = [
    '<sup>1</sup> Exclusive of heating and water.',
    (year: number) => `<sup>2</sup> Housing Act ${year}.`,
  ]
  const [left, right] = [
    `${sheet(
      'Ames pays the rent<sup>1</sup> in advance.<p>Bird insures the house<sup>2</sup> and keeps',
      rent,
      act(1988),
    )}<p>it in good repair.<p>The lease ends in May.`,
    sheet('Ames pays the rent<sup>1</sup> in advance.', rent) +
      sheet('Bird insures the house<sup>2</sup> and keeps it in good repair.<p>The lease ends in May.', act(1985)),
  ]
  const result = await compare(await print(left.replaceAll('9pt', size)), await print(right.replaceAll('9pt', size)))
  expect(summarize(result)).toEqual(['chars_change: 1988>1985'])
})

test('a clause that is added at the end neither replaces a footnote that is gone nor stands beside it', async () => {
  const [rent, end] = ['Ames pays the rent', 'The lease ends in May.']
  const noted = sheet(`${rent}<sup>1</sup> in advance.`, '<sup>1</sup> Exclusive of heating.')
  const [before, after] = [
    await print(`${noted}${sheet(end)}`),
    await print(`${sheet(`${rent} in advance.`)}${sheet(`${end}<h3>Annex</h3><p>Bird pays a fee of 480.`)}`),
  ]
  expect(summarize(await compare(before, after))).toEqual([
    'chars_delete: 1（上标）>',
    'para_delete: （上标：1） Exclusive of heating.>',
    'chars_insert: >Annex',
    'para_insert: >Bird pays a fee of 480.',
  ])
  expect(summarize(await compare(after, before))).toEqual([
    'chars_insert: >1（上标）',
    'chars_delete: Annex>',
    'para_delete: Bird pays a fee of 480.>',
    'para_insert: >（上标：1） Exclusive of heating.',
  ])
})

test('a clause below a short line, as large as the text, is no footnote: it is found where it moves', async () => {
  const [first, last, clause] = [
    'The lease begins in May.',
    '<p>The lease ends in June.',
    '<p>1 The tenant pays the rent.',
  ]
  const set = (html: string) => print(html.replaceAll('9pt', '12pt'))
  const result = await compare(await set(sheet(first, clause) + last), await set(sheet(first) + last + clause))
  expect(summarize(result)).toEqual(['chars_replace: >The lease ends in June., The lease ends in June.>'])
})

test('a footnote and an endnote stand behind the text in Word, and on two pages of its print', async () => {
  const [rent, end] = ['Ames pays the rent', 'The lease ends in May.']
  const word = makeDocx(
    paragraph(run(rent) + noteReference('footnote') + run(' in advance') + noteReference('endnote')) + paragraph(end),
    { footnotes: ['Exclusive of heating.'], endnotes: ['As agreed with Bird.'] },
  )
  const text = sheet(`${rent}<sup>1</sup> in advance<sup>i</sup><p>${end}`, '<sup>1</sup> Exclusive of heating.')
  const printed = await print(`${text}<p><sup>i</sup> As agreed with Bird.`)
  const result = compareDocuments(renderWord(readWord(word, 'a.docx')), await readPdf(printed, 'b.pdf'))
  expect(summarize(result)).toEqual([])
})

test('a changed footnote comes before the next page, whichever of the two is the Word document', async () => {
  const [rent, end] = ['Ames pays the rent', 'The lease ends in May.']
  const word = makeDocx(paragraph(run(rent) + noteReference('footnote') + run(' in advance.')) + paragraph(end), {
    footnotes: ['Exclusive of heating.'],
  })
  const printed = await readPdf(
    await print(
      sheet(`${rent}<sup>1</sup> in advance.`, '<sup>1</sup> Exclusive of water.') + sheet(end.replace('May', 'June')),
    ),
    'b.pdf',
  )
  const readWordAgain = () => renderWord(readWord(word, 'a.docx'))
  expect(summarize(compareDocuments(readWordAgain(), printed))).toEqual([
    'chars_change: heating>water',
    'chars_change: May>June',
  ])
  expect(summarize(compareDocuments(printed, readWordAgain()))).toEqual([
    'chars_change: water>heating',
    'chars_change: June>May',
  ])
})

const ROOM = 'The room has 90 m<sup>2</sup> and a kitchen<sup>1</sup> with two windows.'
const [SHARED, CELLAR] = ['<sup>1</sup> Shared with Bird.', '<sup>2</sup> Without the cellar.']
test.each([
  {
    name: 'the number of a note on the line',
    sheets: sheet(ROOM, SHARED.replace('<sup>1</sup>', '1'), CELLAR),
    found: [],
  },
  {
    name: 'that number raised far',
    sheets: sheet(ROOM, SHARED.replace('<sup>', '<sup style="position: relative; top: -3pt">'), CELLAR),
    found: [],
  },
  {
    name: 'that number struck out',
    sheets: sheet(ROOM, SHARED.replace('<sup>1</sup>', '<s>1</s>'), CELLAR),
    found: ['chars_change: 1（上标）>1（删除线）'],
  },
  {
    name: 'an exponent on the line',
    sheets: sheet(ROOM.replace('<sup>2</sup>', ' 2'), SHARED, CELLAR),
    found: ['chars_change: m（上标：2）>m 2'],
  },
  { name: 'a note alone on the last page', sheets: sheet(ROOM, SHARED) + sheet('', CELLAR), found: [] },
])('another print has $name', async ({ sheets, found }) => {
  expect(summarize(await compare(await print(sheet(ROOM, SHARED, CELLAR)), await print(sheets)))).toEqual(found)
})

test('a footnote whose number stands in a column of its own parts no text either', async () => {
  const withNote = (note: string) =>
    print(`${sheet('Ames pays the rent<sup>1</sup> in advance and', note)}<p>insures the house with its garden.`)
  const inColumns = (name: string) =>
    withNote(
      `<table cellspacing="0" style="font-size: 9pt"><tr valign="top"><td style="font-size: 5pt; width: 30pt">1<td>Shared<br>with ${name}.</table>`,
    )
  const plain = await withNote(SHARED)
  expect(summarize(await compare(plain, await inColumns('Bird')))).toEqual([])
  expect(summarize(await compare(plain, await inColumns('Dunn')))).toEqual(['chars_change: Bird>Dunn'])
})

test('a reference is renumbered with its footnote, and an exponent is never a reference', async () => {
  const house = (sign: number) =>
    `<p>Bird insures the house<sup>${sign}</sup> with its garden of 900 m<sup>${sign}</sup> and the two garages behind it.`
  const [rent, act] = [' Exclusive of heating.', ' Housing Act.']
  const left = sheet(
    `Ames pays the rent<sup>1</sup> in advance.${house(2)}`,
    `<sup>1</sup>${rent}`,
    `<sup>2</sup>${act}`,
  )
  const result = await compare(await print(left), await print(sheet(house(1), `<sup>1</sup>${act}`)))
  expect(summarize(result)).toEqual([
    'para_delete: Ames pays the rent（上标：1） in advance.>',
    'chars_change: m（上标：2）>m（上标：1）',
    'chapter_numeral: 2（上标）>1（上标）',
    'para_delete: （上标：1） Exclusive of heating.>',
    'chapter_numeral: 2（上标）>1（上标）',
  ])
})

test('an index is the same in a print that lowers it only a little, but not where it stands on the line', async () => {
  const lowered = run('2', '<w:vertAlign w:val="subscript"/>')
  const word = renderWord(
    readWord(makeDocx(paragraph(`${run('The plant emits CO')}${lowered}${run(' at night.')}`)), 'a.docx'),
  )
  const compareWith = async (shift: string) => {
    const index = `<span style="font-size: 23px; position: relative; top: ${shift}">2</span>`
    const printed = await print(`<span style="font-size: 40px">The plant emits CO${index} at night.</span>`)
    return summarize(compareDocuments(word, await readPdf(printed, 'b.pdf')))
  }
  expect(await compareWith('3px')).toEqual([])
  expect(await compareWith('0')).toEqual(['chars_change: CO（下标：2）>CO2'])
})

test.each(['11pt', '12pt'])('a contract beside its translation, set smaller than %s: a clause is new', async (size) => {
  const clauses = [
    [
      '未经对方书面同意，任何一方不得转让本协议项下的权利。',
      'Neither party may assign its rights under this Agreement without the prior written consent of the other.',
    ],
    [
      '买方应当在收到发票后三十日内付款，逾期支付的，每日按应付金额的5‰支付违约金，但卖方事先书面同意延期的除外。',
      'The buyer pays within thirty days of the invoice, and 5‰ of the amount for each day of delay.',
    ],
    ['本协议自签字之日起生效。', 'This Agreement takes effect on signature.'],
  ]
  const row = (cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}`).join('')}`
  const numbered = Array.from({ length: 40 }, (_, index) =>
    [0, 1].map((side) =>
      [0, 1, 2]
        .slice(index % 3)
        .map((at) => `<p>${index + 1}.${at} ${clauses[(index + at) % 3][side]}`)
        .join(''),
    ),
  )
  const version = (size: string, rows: string[][]) =>
    print(`<style>td { width: 50%; padding: 2pt 8pt; vertical-align: top; text-align: justify; font-size: ${size} } td p { margin: 0 0 4pt }</style>
      <table>${rows.map(row).join('')}</table>`)
  const added = ['附件是本协议的组成部分。', 'The annexes form part of this Agreement.']
  const result = await compare(await version(size, numbered), await version('9pt', numbered.toSpliced(3, 0, added)))
  expect(summarize(result)).toEqual([`line_insert: >${added.join(' ')}`])
})

test('a contract beside its translation, in rows as tight as its lines, differs from Word by its changes alone', async () => {
  const rows = [
    ['出租人：青岛海桐物业发展有限公司', 'Landlord: Qingdao Haitong Property Development Co., Ltd'],
    ['1 租金', '1 Rent'],
    ['1.1 年租金为人民币485000元，按季度预付。', '1.1 The annual rent is RMB 485,000, payable quarterly in advance.'],
    [
      '1.2 未经出租人书面同意，承租人不得转租，但转租给其全资子公司的除外。',
      '1.2 The Tenant shall not sublet without consent.',
    ],
    ['2 期限', '2 Term'],
    [
      '2.1 租期五年。',
      '2.1 The term is five years. It may be extended once, by three years, if both parties agree in writing.',
    ],
    ['出租人代表：方志远', 'For the Landlord: Fang Zhiyuan'],
  ]
  const [title, end] = ['租赁合同 LEASE', '本合同一式两份。 Made in two copies.']
  const word = makeDocx(paragraph(title) + table(...rows) + paragraph(end))
  const changed = rows.map(([text, translation]) => [text.replace('485', '495'), translation.replace(' not', '')])
  const printed =
    await print(`<style>td { width: 50%; padding: 0 6pt; vertical-align: top } table { border-spacing: 0 }</style>
    ${title}<table>${changed.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}`).join('')}`).join('')}</table>${end}`)
  const result = compareDocuments(renderWord(readWord(word, 'a.docx')), await readPdf(printed, 'b.pdf'))
  expect(summarize(result)).toEqual(['cells_change: 485000>495000', 'cells_change: not>'])
})

test('the rate of a merged cell that goes over one more column than in Word has moved', async () => {
  const rows = [
    ['Amount', 'Private', 'Company', 'VIP'],
    ['up to 100,000', '1.5%', '1.2%', '1.0%'],
  ]
  const merged = cell('1.0%', '<w:gridSpan w:val="2"/>')
  const word = makeDocx(paragraph('The rates are annual.') + table(...rows, ['above', merged, '0.8%']))
  const printed = await print(`The rates are annual.<style>td { width: 25%; border: 1px solid }</style>
    <table>${rows.map((cells) => `<tr><td>${cells.join('<td>')}`).join('')}<tr><td>above<td>1.0%<td colspan=2>0.8%</table>`)
  const result = compareDocuments(renderWord(readWord(word, 'a.docx')), await readPdf(printed, 'b.pdf'))
  expect(summarize(result)).toEqual(['cells_change: >0.8%', 'cells_change: 0.8%>'])
})
