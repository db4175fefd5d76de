import { makePdf } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { fillerParagraphs, type Part, typeset } from '@tests/fixtures/typeset'
import { PDFArray, PDFDict, PDFDocument, PDFName } from 'pdf-lib'
import { expect, test } from 'vitest'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import { readPdf } from '../documents/readPdf'
import { annotatePdf } from '../exports/annotatePdf'
import { differenceMarks } from '../exports/pdfMarks'
import { compareDocuments } from './compareDocuments'

async function compare(left: Promise<Uint8Array>, right: Promise<Uint8Array>, config?: CompareConfig) {
  return compareDocuments(await readPdf(await left, 'a.pdf'), await readPdf(await right, 'b.pdf'), config)
}

const [FIRST, LAST, ...OTHERS] = fillerParagraphs(60)
const PAY = '甲方应在验收合格后30日内支付合同价款1,200.50元。'
const NOTICE = '任何通知均应以书面形式送达对方。'
const OPTIONS = ['价款由甲方按月支付。', '价款由甲方按季度支付。', '价款由甲方按年支付。']
const [MONTHLY, QUARTERLY, YEARLY] = OPTIONS
const [DELIVERED, INSURED, INSTALLED] = ['货物由乙方送至现场。', '货物由乙方投保。', '设备由乙方负责安装。']
const HEAD = ['名称', '数量', '单价']
const [DESK, CHAIR] = [
  ['办公桌', '12', '800'],
  ['会议椅', '40', '150'],
]
const ALL_IGNORED = {
  ignore_punctuations: true,
  ignore_case: true,
  ignore_chapt_numbers: true,
  ignore_chapter_title: true,
  ignore_diff_on_toc_page: true,
}

test.each<{ name: string; left: Part[]; right: Part[]; config?: CompareConfig; found: string[] }>([
  { name: 'nothing', left: [PAY], right: [PAY], found: [] },
  {
    name: 'two places',
    left: [PAY],
    right: [PAY.replace('甲', '乙').replace('30', '300')],
    found: ['chars_change: 甲>乙, 30>300'],
  },
  {
    name: 'numbers with a hyphen, a minus sign and in words',
    left: ['货物应在5-10℃的环境中运输，在-5℃的环境中保存，逾期每日按千分之三支付违约金，见HT-2026-017，用C30混凝土。'],
    right: ['货物应在5-15℃的环境中运输，在-8℃的环境中保存，逾期每日按万分之三支付违约金，见HT-2026-018，用C35混凝土。'],
    found: ['chars_change: 5-10℃>5-15℃, -5℃>-8℃, 千分之三>万分之三, HT-2026-017>HT-2026-018, C30>C35'],
  },
  {
    name: 'what multiplies a number, before units and words that begin alike',
    left: ['全年用电量为5000万千瓦时，供应设备30 万套，保存温度为2°C-8°C，货款300万元。'],
    right: ['全年用电量为6000万千瓦时，供应设备30 套，保存温度为2°C-9°C，货款300亿元。'],
    found: ['chars_change: 5000>6000, 30 万>30, 2°C-8>2°C-9, 300万>300亿'],
  },
  {
    name: 'a range whose numbers have units',
    left: ['租期3个月-6个月。'],
    right: ['租期3个月-9个月。'],
    found: ['chars_change: 3个月-6>3个月-9'],
  },
  {
    name: 'amounts that are multiplied by less, by more and by nothing, and a word behind a number',
    left: ['定金为120万元，贷款为500万元，运费为300元，共3份。'],
    right: ['定金为120元，贷款为500亿元，运费为300千元，共3整份。'],
    found: ['chars_change: 120万>120, 500万>500亿, 300>300千, >整'],
  },
  {
    name: 'dates, which are told as a whole, and a term, which is none',
    left: ['自2026年1月1日至12月31日，2026-03-31签订，质保3年6个月。'],
    right: ['自3月1日至12月28日，2026-04-15签订，质保2年9个月。'],
    found: ['chars_change: 2026年1月1日>3月1日, 12月31日>12月28日, 2026-03-31>2026-04-15, 3>2, 6>9'],
  },
  {
    name: 'fractions, words, dates and losses as Japan writes them',
    left: ['千分の三、十五分の猶予、翌月、令和元年10月1日、損失△500円、－5℃、図－1、１，２００円。'],
    right: ['万分の三、二十分の猶予、翌々月、令和2年10月1日、損失500円、－15℃、図－2、１，５００円。'],
    found: [
      'chars_change: 千分の三>万分の三, 十五>二十, 翌>翌々, 令和元年10月1日>令和2年10月1日, △500>500, －5℃>－15℃, 1>2, １，２００>１，５００',
    ],
  },
  {
    name: 'dates and a sum in words whose parts changed places',
    left: ['自2026年3月5日至2027-03-04，运费为叁元柒角捌分。'],
    right: ['自2026年5月3日至2027-04-03，运费为叁元捌角柒分。'],
    found: ['chars_change: 2026年3月5日>2026年5月3日, 2027-03-04>2027-04-03, 叁元柒角捌分>叁元捌角柒分'],
  },
  {
    name: 'a date that others come before',
    left: ['租期至2026年12月31日止。'],
    right: ['租期至2026年6月30日，续租至2026年12月31日止。'],
    found: ['chars_insert: 2026年12月31日>2026年6月30日，续租至2026年12月31日'],
  },
  {
    name: 'dates beside other numbers, and one that was filled in',
    left: ['于2026-01-23 13:30开标，见附件1 3月5日函。', '本合同于 年 月 日签订。'],
    right: ['于2026-07-23 13:30开标，见附件1 3月6日函。', '本合同于2026年8月9日签订。'],
    found: ['chars_change: 2026-01-23>2026-07-23, 3月5日>3月6日', 'chars_insert: 年 月 日>2026年8月9日'],
  },
  {
    name: 'ticks that go over to the other option, and one option for another',
    left: ['是否外派：☑是 □否', '有无亲属：√有 □无，已如实告知。', 'Insured: ☐ Yes ☑ No', '□ Daily report', '□√有 □无'],
    right: [
      '是否外派：□是 ☑否',
      '有无亲属：□有 √无，已如实告知。',
      'Insured: ☑ Yes ☐ No',
      '□ Weekly report',
      '□有 □√无',
    ],
    found: [
      'chars_change: ☑>□, □>☑',
      'chars_change: √>□, □>√',
      'chars_change: ☐>☑, ☑>☐',
      'chars_change: Daily>Weekly',
      'chars_change: √>, >√',
    ],
  },
  { name: 'a word more', left: [PAY], right: [PAY.replace('支付', '一次性支付')], found: ['chars_insert: >一次性'] },
  { name: 'a word less', left: [PAY], right: [PAY.replace('合格', '')], found: ['chars_delete: 合格>'] },
  { name: 'a paragraph more', left: [PAY], right: [PAY, NOTICE], found: [`para_insert: >${NOTICE}`] },
  { name: 'a paragraph less', left: [NOTICE, PAY], right: [PAY], found: [`para_delete: ${NOTICE}>`] },
  { name: 'another paragraph', left: [PAY], right: [NOTICE], found: [`para_replace: ${PAY}>${NOTICE}`] },
  {
    name: 'a tick before another paragraph',
    left: [PAY],
    right: ['√', NOTICE],
    found: ['para_insert: >√', `para_replace: ${PAY}>${NOTICE}`],
  },
  { name: 'only the breaks', left: [PAY + NOTICE, OTHERS[0]], right: [PAY, NOTICE + OTHERS[0]], found: [] },
  { name: 'punctuation', left: [PAY], right: [PAY.replace('。', '；')], found: ['punctuation: 。>；'] },
  {
    name: 'letter case',
    left: ['依照iso标准进行验收。'],
    right: ['依照ISO标准进行验收。'],
    found: ['letter_case: iso>ISO'],
  },
  { name: 'renumbered', left: [`（一）${PAY}`], right: [`（二）${PAY}`], found: ['chapter_numeral: （一）>（二）'] },
  {
    name: 'a clause less, and the same words less in those that are renumbered',
    left: ['一、房屋清单', '二、钥匙交接', '三、租户写好的搬家计划', '四、租户写好的粉刷时间安排'],
    right: ['一、钥匙交接', '二、搬家计划', '三、粉刷时间安排'],
    found: [
      'para_delete: 一、房屋清单>',
      'chapter_numeral: 二、>一、',
      'chapter_numeral: 三、>二、',
      'chars_delete: 租户写好的>',
      'chapter_numeral: 四、>三、',
      'chars_delete: 租户写好的>',
    ],
  },
  {
    name: 'a remark that is longer than the name before it, and a name more',
    left: ['张三丰', '李四光'],
    right: ['王五', '张三丰（已于三月底离职，由他人代行职务）', '李四光'],
    found: ['para_insert: >王五', 'chars_insert: >（已于三月底离职，由他人代行职务）'],
  },
  { name: 'a title', left: ['# 第一章 付款'], right: ['# 第一章 付款方式'], found: ['chapter_title_replace: >方式'] },
  { name: 'a title more', left: [PAY], right: ['# 第二章 付款', PAY], found: ['chapter_title_insert: >第二章 付款'] },
  { name: 'only the size of a heading', left: ['# 总则', '# 定义'], right: ['# 总则', '## 定义'], found: [] },
  {
    name: 'the contents',
    left: ['总则......1', '付款方式......1', '总则', ...OTHERS.slice(0, 12), '付款方式'],
    right: ['总则......1', '付款方式......2', '总则', ...OTHERS.slice(0, 12), '付款方式'],
    found: ['document_catalog_page: 1>2'],
  },
  {
    name: 'the contents, where a title ends with a number',
    left: ['总则......1', '附件3......1', '总则', ...OTHERS.slice(0, 12), '附件3'],
    right: ['总则......1', '附件3......2', '总则', ...OTHERS.slice(0, 12), '附件3'],
    found: ['document_catalog_page: 1>2'],
  },
  {
    name: 'the contents, where titles differ in a character and a chapter is put in before them',
    left: ['1. 人力资源......1', '2. 物力资源......1', ...OTHERS.slice(0, 12), '1. 人力资源', '2. 物力资源'],
    right: [
      '1. 组织......1',
      '2. 人力资源......1',
      '3. 物力资源......2',
      ...OTHERS.slice(0, 12),
      '1. 组织',
      '2. 人力资源',
      '3. 物力资源',
    ],
    found: [
      'document_catalog_page: >1. 组织......1',
      'document_catalog_page: 1>2',
      'document_catalog_page: 2>3, 1>2',
      'para_insert: >1. 组织',
      'chapter_numeral: 1.>2.',
      'chapter_numeral: 2.>3.',
    ],
  },
  { name: 'the bullets of a list', left: OPTIONS.map((option) => `•${option}`), right: OPTIONS, found: [] },
  {
    name: 'one bullet less in a list',
    left: OPTIONS.map((option) => `•${option}`),
    right: [`•${MONTHLY}`, QUARTERLY, `•${YEARLY}`],
    found: ['chars_delete: •>'],
  },
  {
    name: 'a bullet that marks another option',
    left: [`•${MONTHLY}`, QUARTERLY, YEARLY],
    right: [MONTHLY, `•${QUARTERLY}`, YEARLY],
    config: ALL_IGNORED,
    found: ['chars_delete: •>', 'chars_insert: >•'],
  },
  {
    name: 'bullets that mark options, and the form before it was filled in',
    left: [PAY, `•${MONTHLY}`, QUARTERLY, YEARLY, NOTICE, `•${DELIVERED}`, `•${INSURED}`, INSTALLED],
    right: [PAY, ...OPTIONS, NOTICE, DELIVERED, INSURED, INSTALLED],
    config: ALL_IGNORED,
    found: ['chars_delete: •>', 'chars_delete: •>', 'chars_delete: •>'],
  },
  {
    name: 'a bullet that stands for yes',
    left: [HEAD, ['办公桌', '•', '800']],
    right: [HEAD, ['办公桌', '', '800']],
    config: ALL_IGNORED,
    found: ['cells_change: •>'],
  },
  { name: 'a cell', left: [HEAD, DESK], right: [HEAD, ['办公桌', '12', '880']], found: ['cells_change: 800>880'] },
  {
    name: 'a digit in the next cell',
    left: [HEAD, DESK],
    right: [HEAD, ['办公桌', '128', '00']],
    found: ['cells_change: 12>128', 'cells_change: 800>00'],
  },
  { name: 'a row more', left: [HEAD, DESK], right: [HEAD, CHAIR, DESK], found: ['line_insert: >会议椅 40 150'] },
  { name: 'a table less', left: [HEAD, DESK], right: [], found: ['table_delete: 名称 数量 单价 办公桌 12 800>'] },
  {
    name: 'ignored kinds',
    left: ['# 付款', `（一）${PAY}`],
    right: ['# 价款', `（二）${PAY.replace('。', '；')}`],
    config: ALL_IGNORED,
    found: [],
  },
  {
    name: 'a decimal point is never punctuation',
    left: [PAY],
    right: [PAY.replace('.', ',')],
    config: ALL_IGNORED,
    found: ['chars_change: 1,200.50>1,200,50'],
  },
  {
    name: 'a minus sign is never punctuation',
    left: ['本期利润为500万元。'],
    right: ['本期利润为-500万元。'],
    config: ALL_IGNORED,
    found: ['chars_change: 500万>-500万'],
  },
  ...[
    ['(500)', '500>(500)'],
    ['（500）', '500>（500）'],
    ['–500', '>–'],
    ['— 500', '>—'],
    ['.500', '>.'],
  ].map(([amount, marked]) => ({
    name: `${amount} is not 500`,
    left: ['本期的利润总额合计为500，已经审计。'],
    right: [`本期的利润总额合计为${amount}，已经审计。`],
    config: ALL_IGNORED,
    found: [`chars_insert: ${marked}`],
  })),
  ...['¥', 'USD ', '人民币', 'Rs ', 'eur '].map((currency) => ({
    name: `a minus before ${currency}`,
    left: [`本期利润为${currency}500。`],
    right: [`本期利润为-${currency}500。`],
    config: ALL_IGNORED,
    found: ['chars_insert: >-'],
  })),
  ...[
    ['五百万元', '-五百万元'],
    ['500', '500-'],
  ].map(([plain, negative]) => ({
    name: `${negative} is not ${plain}`,
    left: [`本期利润为${plain}，已经审计。`],
    right: [`本期利润为${negative}，已经审计。`],
    config: ALL_IGNORED,
    found: ['chars_insert: >-'],
  })),
  {
    name: 'losses that became gains, and brackets around words',
    left: [HEAD, ['净利润（亏损）', '(¥13,381.01)', '（86.50元）']],
    right: [HEAD, ['净利润亏损', '¥13,381.01', '86.50元']],
    found: ['punctuation: （>, ）>', 'cells_change: (¥13,381.01)>¥13,381.01', 'cells_change: （86.50元）>86.50元'],
  },
  {
    name: 'a loss in brackets at the start of a paragraph is no numbering',
    left: ['(12) 万元，已经审计。'],
    right: ['(13) 万元，已经审计。'],
    config: ALL_IGNORED,
    found: ['chars_change: (12)>(13)'],
  },
  {
    name: 'a dash before a word that begins with a numeral',
    left: ['违约责任：一方违约的，应当赔偿。'],
    right: ['违约责任—一方违约的，应当赔偿。'],
    config: ALL_IGNORED,
    found: [],
  },
  {
    name: 'another form of the same brackets',
    left: ['本期利润为(500)，已经审计。'],
    right: ['本期利润为（500），已经审计。'],
    config: ALL_IGNORED,
    found: [],
  },
  {
    name: 'a gap between numbers',
    left: ['数量和单价为12 345元。'],
    right: ['数量和单价为123 45元。'],
    found: ['chars_change: 12 345>123 45'],
  },
  { name: 'a gap before a percent sign', left: ['利率为5%，按年计算。'], right: ['利率为5 %，按年计算。'], found: [] },
  {
    name: 'a number over a line break',
    left: [`${OTHERS[0].slice(0, 33)}123456789`],
    right: [`改${OTHERS[0].slice(0, 33)}123456789`],
    found: ['chars_insert: >改'],
  },
  ...[
    { name: 'too large for pages', before: '运费......1', amounts: [500, 900] },
    { name: 'falling', before: '运费......2', amounts: [0, 1] },
    { name: 'alone', before: NOTICE, amounts: [1, 2] },
  ].map(({ name, before, amounts: [a, b] }) => ({
    name: `amounts behind dots are no contents: ${name}`,
    left: [before, `安装费用......${a}`, ...OTHERS.slice(0, 12), '运费', '安装费用'],
    right: [before, `安装费用........${b}`, ...OTHERS.slice(0, 12), '运费', '安装费用'],
    config: ALL_IGNORED,
    found: [`chars_change: ${a}>${b}`],
  })),
  {
    name: 'amounts behind dots are no contents: at the end',
    left: [...OTHERS.slice(0, 12), '运费......1', '安装费用......1'],
    right: [...OTHERS.slice(0, 12), '运费......1', '安装费用......2'],
    config: ALL_IGNORED,
    found: ['chars_change: 1>2'],
  },
  {
    name: 'an amount is never a numbering',
    left: ['2.5 万元作为本合同的定金。'],
    right: ['3.5 万元作为本合同的定金。'],
    config: ALL_IGNORED,
    found: ['chars_change: 2.5 万>3.5 万'],
  },
  {
    name: 'an amount is never a title',
    left: ['# 合同总价500万元'],
    right: ['# 合同总价600万元'],
    config: ALL_IGNORED,
    found: ['chars_change: 500万>600万'],
  },
  {
    name: 'numbers as a kind',
    left: [PAY],
    right: [PAY.replace('30', '45')],
    config: { ignore_arabic_numeral: false },
    found: ['arabic_numeral: 30>45'],
  },
])('$name', async ({ left, right, config, found }) => {
  const result = await compare(typeset([FIRST, ...left, LAST]), typeset([FIRST, ...right, LAST]), config)
  expect(summarize(result)).toEqual(found)
  expect(result.total_diff).toBe(found.length)
})

test('boxes lie on the changed characters, and an insertion has a place on the other side', async () => {
  const { differences } = await compare(
    typeset(['甲方支付全部合同价款', FIRST]),
    typeset(['甲方支付上述全部合同价款', NOTICE, FIRST]),
  )
  const near = (value: number, digits = 0) => expect.closeTo(value, digits)
  // 12 points a character from x 72, on the baseline y 100
  expect(differences[0]).toMatchObject({
    left_box: { page0: [[near(120), near(90, -1), near(120), near(102, -1)]] },
    right_box: { page0: [[near(120), near(90, -1), near(144), near(102, -1)]] },
    right_outline: { page0: [[near(72), near(90, -1), near(216), near(102, -1)]] },
  })
  expect(differences[1].left_box).toEqual({ page0: [[near(72), near(105, -1), near(192), near(105, -1)]] })
})

// the text begins 100 points from the left of the page as shown, on a baseline 200 points from its top
test.each([
  { rotate: 0, x: 100, y: 200, inPdf: [124, 642] },
  { rotate: 90, x: 200, y: 742, inPdf: [200, 124] },
  { rotate: 180, x: 495, y: 642, inPdf: [471, 200] },
  { rotate: 270, x: 395, y: 100, inPdf: [395, 718] },
] as const)('on a page turned by $rotate boxes count as it is shown, and the export turns them back', async (page) => {
  const { rotate, x, y, inPdf } = page
  const version = (text: string) => makePdf({ pages: [{ rotate, texts: [{ text, x, y, angle: rotate }] }] })
  const result = await compare(version('价款由甲方支付'), version('价款归甲方支付'))
  const near = (value: number) => expect.closeTo(value, -1)
  expect(result.differences[0].right_box).toEqual({ page0: [[near(124), near(190), near(136), near(202)]] })

  const document = await PDFDocument.load(await version(''))
  // beyond the page, where it shows no more
  document.getPage(0).setCropBox(-50, -60, 700, 1000)
  const exported = await PDFDocument.load(await annotatePdf(await document.save(), differenceMarks(result, 'right')))
  const rect = exported.getPage(0).node.Annots()?.lookup(0, PDFDict).lookup(PDFName.of('Rect'), PDFArray).asRectangle()
  expect(rect && Math.hypot(rect.x + rect.width / 2 - inPdf[0], rect.y + rect.height / 2 - inPdf[1])).toBeLessThan(9)
})

test.each([
  { font: 'ABCDEF+Wingdings-Regular', signs: '\uf0a8\uf0fe', shown: '☐>☑' },
  { font: 'Wingdings2', signs: '\uf0a3\uf052', shown: '☐>☑' },
  { font: 'SymbolMT', signs: '\uf0a3\uf0b3', shown: '≤>≥' },
  { font: 'OpenSymbol', signs: '\uf0a8\uf0a3', shown: '☐>\uf0a3' },
  { font: 'Wingdings3', signs: '\uf0a8\uf0fe', shown: '\uf0a8>\uf0fe' },
  { font: 'HengruiLogo', signs: '\uf0a8\uf0fe', shown: '\uf0a8>\uf0fe' },
])('signs at private codes are shown as the font $font has them: $shown', async ({ font, signs, shown }) => {
  const [before, after] = [...signs].map((sign) =>
    makePdf({
      pages: [`社会保险：${sign}参加`],
      edit: ({ context }) => {
        for (const [, object] of context.enumerateIndirectObjects())
          if (object instanceof PDFDict && object.has(PDFName.of('BaseFont')))
            object.set(PDFName.of('BaseFont'), PDFName.of(font))
      },
    }),
  )
  expect(summarize(await compare(before, after))).toEqual([`chars_change: ${shown}`])
})

test('text that moves over page breaks is unchanged; a header counts once and page numbers, restarted or not, never', async () => {
  const footer = (page: number) => `第${page > 3 ? page - 3 : page}页`
  const result = await compare(
    typeset(OTHERS, { header: '合同编号2024-17', footer }),
    typeset([NOTICE, ...OTHERS], { header: '合同编号2024-18', footer }),
  )
  expect(summarize(result)).toEqual([`para_insert: >${NOTICE}`, 'page_header_change: 2024-17>2024-18'])
  expect(result.total_diff).toBe(1)
})

test('a document whose header alone has changed is not wholly alike', async () => {
  const version = (header: string) => typeset(OTHERS, { header })
  expect((await compare(version('初稿'), version('初稿'))).similarity).toBe(100)
  expect(await compare(version('初稿'), version('终稿'))).toMatchObject({ total_diff: 0, similarity: 99.9 })
})

test('a single page has the header and the page number of the longer version', async () => {
  const footer = (page: number) => `第${page}页`
  const result = await compare(
    typeset(OTHERS.slice(0, 9), { header: '初稿', footer }),
    typeset([...OTHERS.slice(0, 9), FIRST], { header: '终稿', footer }),
  )
  expect(result.pageInfo.map(({ length }) => length)).toEqual([1, 2])
  expect(summarize(result)).toEqual([`para_insert: >${FIRST}`, 'page_header_change: 初>终'])
})

test('a single page keeps the title that the header of the longer version repeats', async () => {
  const texts = ['# 采购合同', '## 总则', ...OTHERS.slice(0, 8)]
  const result = await compare(typeset(texts), typeset([...texts, FIRST], { header: '采购合同' }))
  expect(result.pageInfo.map(({ length }) => length)).toEqual([1, 2])
  expect(summarize(result)).toEqual([`para_insert: >${FIRST}`, 'page_header_insert: >采购合同'])
})

test('a subtotal at the foot of each page is content, not a footer', async () => {
  const version = (wrongPage: number) =>
    typeset(OTHERS.slice(0, 20), { footer: (page) => `小计${page * 70 + Number(page === wrongPage)}元` })
  const result = await compare(version(0), version(2), { ignore_header_footer: true })
  expect(summarize(result)).toEqual(['chars_change: 140>141'])
})

test('a form that is printed in two copies is content, not a header', async () => {
  const version = (price: number) => makePdf({ pages: Array(2).fill(`Invoice\n\n\nThe total price is ${price} euros`) })
  const result = await compare(version(500), version(900), { ignore_header_footer: true })
  expect(summarize(result)).toEqual(['chars_change: 500>900', 'chars_change: 500>900'])
})

test.each(['-', '\u2010'])(
  'words are compared whole, and the hyphen %s at a line end is typesetting',
  async (hyphen) => {
    const result = await compare(
      makePdf({ pages: [`The supplier gives a well${hyphen}\nknown guaran${hyphen}\ntee for twelve months.`] }),
      makePdf({ pages: ['The supplier gives a well-known guarantee for twenty months.'] }),
    )
    expect(summarize(result)).toEqual(['chars_change: twelve>twenty'])
  },
)

test('a space that makes two words of one is a change, and the spaces of a spaced heading are none', async () => {
  const result = await compare(
    makePdf({ pages: ['S E R V I C E S\n\nThis binds anyone who signs it.'] }),
    makePdf({ pages: ['SERVICES\n\nThis binds any one who signs it.'] }),
  )
  expect(summarize(result)).toEqual(['chars_change: anyone>any one'])
})

test('a number that breaks behind its point is whole, and one with a gap there is two', async () => {
  const result = await compare(
    makePdf({ pages: ['The group has assets of 88,091.51 euros.\n\nThe group owes 20,417.35 euros.'] }),
    makePdf({ pages: ['The group has assets of 88,091.\n51 euros.\n\nThe group owes 20,417. 35 euros.'] }),
  )
  expect(summarize(result)).toEqual(['chars_change: 20,417.35>20,417. 35'])
})

test('numbers on both sides of a paragraph break are two', async () => {
  const print = (gap: string, days: number) =>
    makePdf({
      pages: [`This clause holds for lots of up to 300.${gap}${days} days after the delivery\nthe price is due.`],
    })
  expect(summarize(await compare(print('\n\n', 30), print(' ', 60)))).toEqual(['chars_change: 30>60'])
})

test('the outlines name their counterparts and the differences below each title', async () => {
  const { syllabus } = await compare(
    typeset(['# 总则', FIRST, '# 价款', '## 付款', PAY, LAST]),
    typeset(['# 前言', NOTICE, '# 总则', FIRST, '# 价款', '## 付款', PAY.replace('30', '60'), LAST]),
  )
  expect(syllabus[0]).toMatchObject([
    { title: '总则', level: 1, counterpart: 1, children: [], dest: { page_index: 0 }, contains_diff: false },
    { title: '价款', level: 1, counterpart: 2, children: [2], diffs: [{ diff_id: 3, type: 'chars_change' }] },
    { title: '付款', level: 2, counterpart: 3, contains_diff: true },
  ])
  expect(syllabus[1].map(({ counterpart }) => counterpart)).toEqual([null, 0, 1, 2])
})

const pageOf = (sizes: number[], ...texts: string[]) => ({
  texts: texts.map((text, line) => ({ text, size: sizes[line], x: 72, y: 100 + 50 * line })),
})

test('a cover and the heading of the contents set the chapters in by one level, a page before a part by another', async () => {
  const bid = (term: string) =>
    makePdf({
      pages: [
        pageOf([36, 28, 20, 10], '投标文件', '医疗设备采购', '远航有限公司', '正本'),
        pageOf([24], '目录', '第一章 价款......4', '第二章 交付......5'),
        pageOf([22], '商务标'),
        pageOf([18], '第一章 价款', term, ...OTHERS.slice(0, 5)),
        pageOf([18], '第二章 交付', ...OTHERS.slice(5, 11)),
      ],
    })
  const { syllabus } = await compare(bid(MONTHLY), bid(YEARLY))
  expect(syllabus[0].map(({ level, title, children, diffs }) => [level, title, children, diffs?.length])).toEqual([
    [1, '投标文件', [1, 2, 3, 4], 1],
    [2, '医疗设备采购', [], 1],
    [2, '远航有限公司', [], 0],
    [2, '目录', [], 0],
    [2, '商务标', [5, 6], 1],
    [3, '第一章 价款', [], 1],
    [3, '第二章 交付', [], 0],
  ])
})

test('a title keeps its chapters though the contents stand right below it, and so does a numbered part on its page', async () => {
  const contract = makePdf({
    pages: [
      pageOf([36, 10, 10, 22], '医疗设备采购及安装合同', '第一章 价款......2', '第二章 交付......3', '第一部分 买卖'),
      pageOf([18], '第一章 价款', ...OTHERS.slice(0, 5)),
      pageOf([18], '第二章 交付', ...OTHERS.slice(5, 11)),
    ],
  })
  const { syllabus } = await compare(contract, contract)
  expect(syllabus[0].map(({ level, title, children }) => [level, title, children])).toEqual([
    [1, '医疗设备采购及安装合同', [1]],
    [2, '第一部分 买卖', [2, 3]],
    [3, '第一章 价款', []],
    [3, '第二章 交付', []],
  ])
})

test('a seal over the edges of all pages is one difference, though each page shows another slice of it', async () => {
  const print = (slices: number[]) =>
    makePdf({
      pages: slices.map((grey, page) => ({
        lines: [OTHERS[page]],
        images: grey ? [{ box: [575, 400, 595, 500], grey }] : [],
      })),
    })
  const sealed = await compare(print([0, 0, 0, 0]), print([10, 20, 30, 40]))
  expect(summarize(sealed)).toEqual(['para_insert: >[图片]'])
  expect(Object.keys(sealed.differences[0].right_box ?? {})).toEqual(['page0', 'page1', 'page2', 'page3'])
  const exchanged = await compare(print([10, 20, 30, 40]), print([10, 20, 0, 40]))
  expect(summarize(exchanged)).toEqual(['para_delete: [图片]>'])
})

test('in the outlines, a chapter that has moved is known by its title, unless several have that', async () => {
  const chapters = [
    ['# 价款', FIRST, '# 附则', LAST],
    ['# 交付', PAY, '# 附则', NOTICE],
    ['# 保密', ...OTHERS.slice(0, 9)],
  ]
  const { syllabus } = await compare(typeset(chapters.flat()), typeset([2, 0, 1].flatMap((at) => chapters[at])))
  expect(syllabus[0].map(({ title, counterpart }) => [title, counterpart])).toEqual([
    ['价款', 1],
    ['附则', null],
    ['交付', 3],
    ['附则', null],
    ['保密', 0],
  ])
})

test('a bold heading in the size of the text is in the outline, but no title that could be left out', async () => {
  const lease = (rent: number, pets: string) => {
    const texts = ['1. Premises', 'The rooms are on the first floor.', `2. Rent of ${rent}`, `Pets are ${pets}.`]
    return makePdf({
      pages: [{ texts: texts.map((text, at) => ({ text, x: 72, y: 72 + 40 * at, bold: at % 2 === 0 })) }],
    })
  }
  const result = await compare(lease(500, 'welcome'), lease(900, 'forbidden'), { ignore_chapter_title: true })
  expect(summarize(result)).toEqual(['chars_change: 500>900', 'chars_change: welcome>forbidden'])
  expect(result.syllabus[0].map(({ title, counterpart, diffs }) => [title, counterpart, diffs?.length])).toEqual([
    ['1. Premises', 0, 0],
    ['2. Rent of 500', 1, 2],
  ])
})

test('unrelated documents have nothing in common, and no paragraph is lost', async () => {
  const result = await compare(typeset(fillerParagraphs(300, 7, 30)), typeset(fillerParagraphs(320, 99, 30)))
  expect(result.detail_diff_count).toEqual({ para_replace: 300, para_insert: 20 })
  expect(result.similarity).toBe(0)
})
