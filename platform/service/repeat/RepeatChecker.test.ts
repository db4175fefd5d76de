import { fillerParagraphs, LINE_CHARS, type Part, typeset } from '@tests/fixtures/typeset'
import { countBy, uniq } from 'lodash-es'
import { expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { companyRelation } from './companyRelation'
import type { KnownCompany } from './findRelatedParties'
import type { RepeatRule } from './findRepeats'
import { RepeatChecker } from './RepeatChecker'

const SIMILAR: RepeatRule = { isExact: false, minWords: 12, minRatio: 0 }
const EXACT: RepeatRule = { ...SIMILAR, isExact: true }

interface Options {
  rule?: RepeatRule
  whitelist?: string[]
  companies?: KnownCompany[]
  header?: string
}

async function check(left: readonly Part[], right: readonly Part[], options: Options = {}) {
  const { rule = SIMILAR, whitelist, companies, header } = options
  const checker = new RepeatChecker(whitelist)
  const read = async (parts: readonly Part[]) => readPdf(await typeset(parts, { header }), 'tender.pdf')
  const result = checker.check(checker.prepare(await read(left), companies), checker.prepare(await read(right)), rule)
  return { ...result, rightTexts: result.differences.map((point) => point.right_box?.text) }
}

const [ownLeft, ownRight] = [fillerParagraphs(1, 5, 20)[0], fillerParagraphs(1, 6, 20)[0]]
const SENTENCE = '我方承诺按期完成全部工程并保证质量合格'
const REWORDED = '我方承诺按期完成所有工程并保证质量合格'

test.each<{ name: string; left?: string; right: string; found: string[] } & Options>([
  { name: 'a sentence among others', right: `${ownRight}${SENTENCE}。`, found: [SENTENCE] },
  {
    name: 'other punctuation',
    right: '我方承诺：按期完成全部工程，并保证质量合格',
    found: ['我方承诺：按期完成全部工程，并保证质量合格'],
  },
  { name: 'one word too few', right: `${SENTENCE.slice(0, 11)}${ownRight}`, found: [] },
  { name: 'just enough words', right: `${SENTENCE.slice(0, 12)}${ownRight}`, found: [SENTENCE.slice(0, 12)] },
  { name: 'reworded: the runs count together', right: REWORDED, found: ['我方承诺按期完成…工程并保证质量合格'] },
  { name: 'reworded, exact mode', right: REWORDED, rule: EXACT, found: [] },
  { name: 'the same six words twice are still six', right: '我方承诺按期啊我方承诺按期', found: [] },
  {
    name: 'the same six words twice in both',
    left: '我方承诺按期交付，我方承诺按期验收',
    right: '我方承诺按期完工，我方承诺按期结算',
    found: [],
  },
  {
    name: 'lines of a form, with other names filled in',
    left: '投标人：远航有限公司（盖单位章）法定代表人或其委托代理人：张敏',
    right: '投标人：宏达有限公司（盖单位章）法定代表人或其委托代理人：陈静',
    found: [],
  },
  {
    name: 'a phone number before the next label of its line',
    left: '电话：13851765432  传真：83319002',
    right: '电话：13851765432  传真：29140775',
    found: ['电话：13851765432 传真'],
  },
  {
    name: 'a date before the next label of its line',
    left: '投标保函的开立日期：20240318  投标人盖章：远航有限公司',
    right: '投标保函的开立日期：20240318  投标人盖章：宏达有限公司',
    found: [],
  },
  {
    name: 'a text before a colon that is too long for a label, with what each says behind it',
    left: `${SENTENCE}，每天上午八点公布当日作业内容：${ownLeft}`,
    right: `${SENTENCE}，每天上午八点公布当日作业内容：${ownRight}`,
    found: [`${SENTENCE}，每天上午八点公布当日作业内容`],
  },
  {
    name: 'a bracket keeps its other half',
    right: '我方承诺按期完成全部工程（并保证质量合格）。',
    found: ['我方承诺按期完成全部工程（并保证质量合格）'],
  },
  { name: 'too small a share', right: `${ownRight}${SENTENCE}`, rule: { ...SIMILAR, minRatio: 0.5 }, found: [] },
  { name: 'a share of the shorter passage', right: SENTENCE, rule: { ...SIMILAR, minRatio: 0.9 }, found: [SENTENCE] },
  { name: 'whitelisted', right: SENTENCE, whitelist: ['我方承诺，按期完成全部工程'], found: [] },
  {
    name: 'a whitelisted account, which is written in groups',
    left: `账号：6222 0243 0100 1234 567`,
    right: `账号：6222024301001234567`,
    whitelist: ['账号 6222 0243 0100 1234 567'],
    found: [],
  },
  {
    name: 'whitelisted words are not marked; a single sign is none',
    right: SENTENCE,
    whitelist: ['全部工程', '量'],
    found: ['我方承诺按期完成…并保证质量合格'],
  },
  {
    name: 'of a form that was pasted whole, each line counts, but not the word in a cell',
    right: SENTENCE,
    whitelist: ['投标函\n（项目名称）\n按期完成\n工程'],
    found: ['我方承诺…全部工程并保证质量合格'],
  },
  {
    name: 'lines of a whitelisted form, in which each bidder has filled in its name',
    left: '我方远航有限公司承诺按期完成全部工程并保证质量合格',
    right: '我方宏达有限公司承诺按期完成全部工程并保证质量合格',
    whitelist: ['投标函\n我方      承诺按期完成全部工程____并保证质量合格'],
    found: [],
  },
  {
    name: 'other letter case',
    left: 'we do a b c d e f g h i j',
    right: 'WE DO A B C D E F G H I J',
    found: ['WE DO A B C D E F G H I J'],
  },
])('$name', async ({ left = `${ownLeft}${SENTENCE}。`, right, found, ...options }) => {
  const { rightTexts, similarity } = await check([left], [right], options)
  expect(rightTexts).toEqual(found)
  expect(similarity > 0).toBe(found.length > 0)
})

test('passages are found in any order and as often as they stand; a shared header is none', async () => {
  const [a, b] = [fillerParagraphs(20, 1), fillerParagraphs(16, 2)]
  const { differences, similarity } = await check(a, [a[15], ...b, a[2], a[15], a[7]], { header: SENTENCE })
  expect(differences.map((point) => [point.left_idxes, point.right_idxes].join())).toEqual([
    '2,17',
    '7,19',
    '15,0',
    '15,18',
  ])
  expect(differences[2]).toMatchObject({
    left_box: { page1: expect.any(Array) },
    right_box: { page0: expect.any(Array) },
    ratio: 1,
  })
  // three of twenty on the left, four of twenty on the right
  expect(similarity).toBeCloseTo(20, 0)
})

test('a passage that stands everywhere gives twenty points, and counts everywhere', async () => {
  const [clause, ...own] = fillerParagraphs(10, 3)
  const { differences, similarity } = await check([clause, ...own], Array(60).fill(clause))
  expect([differences.length, similarity]).toEqual([20, 100])
})

test('a clause on every page of both is shown on each, but not joined with each of the other', async () => {
  const clause = fillerParagraphs(1, 9)[0]
  const tender = (seed: number) => fillerParagraphs(8, seed).flatMap((own) => [own, clause])
  const { differences, similarity } = await check(tender(1), tender(2))
  expect(similarity).toBe(50)
  for (const side of ['left_idxes', 'right_idxes'] as const)
    expect(uniq(differences.flatMap((point) => point[side]))).toHaveLength(8)
  expect(differences.length).toBeLessThan(16)
})

const ARTICLES = ['挖沟槽', '素土回填', '灰土垫层', '钢筋笼', '灌注桩', '止水带', '构造柱', '过梁']
const priceList = (first: number, price: number) => [
  ['序号', '材料名称和规格', '数量和计量单位', '综合单价'],
  ...ARTICLES.map((article, row) => [`${first + row}`, article, `${row * 31 + 5} 吨`, `${row * price + 7}.50`]),
]

test('a copied price list is found row by row, whatever its numbers; the same head alone is none', async () => {
  const [above, below] = [fillerParagraphs(3, 1), fillerParagraphs(5, 2)]
  const copied = await check([...above, ...priceList(1, 13)], [...below, ...priceList(30, 13)])
  expect(copied.differences.map((point) => [point.left_idxes, point.right_idxes].join())).toEqual(
    ['', ...ARTICLES].map((_, row) => `${3 + row},${5 + row}`),
  )
  expect(copied.rightTexts[1]).toBe('挖沟槽 5 吨 7.50')
  const own = await check([...above, ...priceList(1, 13)], [...below, ...priceList(1, 17)])
  expect([own.total_diff, own.similarity]).toEqual([0, 0])
})

test.each<{ row: string; other?: string; isPoint: boolean }>([
  { row: '时间|参加过的类似项目|担任职务|发包人及联系电话', isPoint: false },
  {
    row: '参加工作时间|1998年7月|担任项目经理年限|9年',
    other: '参加工作时间|1998年3月|担任项目经理年限|14年',
    isPoint: false,
  },
  { row: '附表一：拟投入本标段的主要施工设备表', isPoint: false },
  { row: '高级工程师|现场代表|蒋文斌|已缴纳', isPoint: true },
  { row: '联系人和地址见封面|传真或电话|022-29140775', isPoint: true },
  { row: '投标总报价|人民币伍佰叁拾万元整|含税', isPoint: true },
])('inside a form $row alone is a point: $isPoint', async ({ row, other = row, isPoint }) => {
  const form = (seed: number, own: string) => {
    const [before, after] = fillerParagraphs(2, seed, 6)
    return [...fillerParagraphs(3, seed), ['姓名', before], own.includes('|') ? own.split('|') : own, ['备注', after]]
  }
  const { rightTexts } = await check(form(1, row), form(2, other))
  expect(rightTexts).toEqual(isPoint ? [row.replaceAll('|', ' ')] : [])
})

test('a copied list of short texts is found, though each of its rows could be a head', async () => {
  const list = ['材料涨价|提前订货|采购部', '台风暴雨|加固围挡|工程部', '人员流失|交叉培训|人事部'].map((row) =>
    row.split('|'),
  )
  const tender = (seed: number) => [
    ...fillerParagraphs(3, seed),
    ['夜间巡查', ...fillerParagraphs(2, seed, 4)],
    ...list,
  ]
  expect((await check(tender(1), tender(2))).rightTexts).toEqual(list.map((row) => row.join(' ')))
})

test('of a copied list of short texts each row is found, though every third was changed', async () => {
  const list = (departments: string[]) =>
    ['材料涨价|成本超过预算', '地下管线不明|碰断电缆水管', '居民投诉噪声|夜间作业停止', '图纸变更频繁|返工工期拖延']
      .concat(['设备突发故障|关键工序停顿', '土方含水偏高|压实指标不足'])
      .map((risk, row) => [...risk.split('|'), departments[row % 3]])
  const tender = (seed: number, ...departments: string[]) => [
    ...fillerParagraphs(3, seed),
    ['风险', '表现', '责任部门'],
    ...list(departments),
  ]
  const { rightTexts } = await check(tender(1, '采购部', '技术部', '办公室'), tender(2, '采购部', '技术部', '协调处'))
  const copied = list(['采购部', '技术部', '']).filter((_, row) => row % 3 < 2)
  expect(rightTexts).toEqual(expect.arrayContaining(copied.map((row) => row.join(' '))))
})

test('the first row of a table is no head if its text is long', async () => {
  const promise = '夜间每两小时巡查围堰一遍，水位上涨时启动全部备用水泵'
  const tender = (seed: number) => [
    ...fillerParagraphs(3, seed),
    ['值守组', promise],
    ['质检组', ...fillerParagraphs(1, seed + 5, 25)],
  ]
  expect((await check(tender(1), tender(2))).rightTexts).toEqual([`值守组 ${promise}`])
})

const ACCOUNT = '4301021109100234567'
test.each<{ name: string; left: string[]; right?: string[]; found: string[] }>([
  { name: 'an account', left: [`账号|${ACCOUNT}`], found: [ACCOUNT] },
  {
    name: 'another account at the same bank',
    left: [`账号|${ACCOUNT}`],
    right: [`账号|${ACCOUNT.slice(0, 14)}98765`],
    found: [],
  },
  {
    name: 'a credit code, but not how all those of a city begin',
    left: ['统一社会信用代码|91320100MA1X4K7Y20', '集成商|91320100MA27C9D3Q0'],
    right: ['统一社会信用代码|91320100MA5T6H8W12', '分包人|91320100MA27C9D3Q0'],
    found: ['91320100MA27C9D3Q0'],
  },
  { name: 'a phone number with its owner', left: ['联系人|张敏', '电话|13851765432'], found: ['张敏', '13851765432'] },
  {
    name: 'a phone number alone',
    left: ['联系人|张敏', '电话|13851765432'],
    right: ['联系人|李明', '电话|13851765432'],
    found: [],
  },
  {
    name: 'an account that is written in groups, here or there',
    left: ['账号|4301 0211 0910 0234 567'],
    right: [`开户行和账号|${ACCOUNT}`, '账号|4301 0211 0910 0234 567'],
    found: [ACCOUNT, '4301 0211 0910 0234 567'],
  },
  { name: 'quantities side by side', left: ['4301|0211|0910|0234'], found: [] },
  { name: 'two dates', left: ['开工|20240318', '竣工|20250117'], found: [] },
  { name: 'an item of the bill with its code', left: ['土方|040101001001|m3|1250000'], found: [] },
  { name: 'a number with its area code, as long', left: ['土方队|电话|055163370021'], found: ['土方队…055163370021'] },
  {
    name: 'a landline number with its owner',
    left: ['联系人|张敏', '电话|0955-7018822'],
    right: ['联系人|张敏', '电话|(0955) 7018822'],
    found: ['张敏', '(0955) 7018822'],
  },
  { name: "the project's number", left: ['招标编号|320101202403180012'], found: [] },
  { name: "the project's number in groups", left: ['招标编号|3201 0120 2403 1800 12'], found: [] },
  { name: 'the number of a certificate', left: ['证书编号|3201012024'], found: ['证书编号 3201012024'] },
  { name: 'prices', left: ['注册资本（元）|50000000', '保证金|¥10000000'], found: [] },
  { name: 'a price before its unit', left: ['预付款|25000000元'], found: [] },
  { name: 'a phone number behind a price', left: ['吊车|¥5000|13851765432'], found: ['吊车 ¥5000 13851765432'] },
])('without its labels, $name: $found', async ({ left, right = left, found }) => {
  const form = (seed: number, rows: string[]) => {
    const [before, after] = fillerParagraphs(2, seed, 6)
    return [...fillerParagraphs(3, seed), ['姓名', before], ...rows.map((row) => row.split('|')), ['备注', after]]
  }
  const { rightTexts } = await check(form(1, left), form(2, right), { whitelist: ['账号', '联系人', '电话'] })
  expect(rightTexts).toEqual(found)
})

test('a short line that was copied between two paragraphs is a repeat with them', async () => {
  const [first, last] = fillerParagraphs(2, 3)
  const copied = [first, '基坑验收合格后回填。', last]
  const { rightTexts } = await check([...fillerParagraphs(3, 1), ...copied], [...copied, ...fillerParagraphs(5, 2)])
  expect(rightTexts.map((text) => `${text}。`)).toEqual(copied)
})

const WORKS = '滨江路综合楼及地下车库工程'
const LONG_WORKS = '江宁区秦淮河东岸综合整治及生态修复工程（桩号零至四千二百米段）施工第二标段'
test.each([
  {
    name: 'a long name that opens each paragraph, with words around it',
    put: (own: string) => `在${LONG_WORKS}的实施过程中，我公司承诺，${own}`,
    found: `在${LONG_WORKS}的实施过程中，我公司承诺`,
  },
  { name: 'a name inside a clause', put: (own: string) => own.slice(0, 40) + WORKS + own.slice(40), found: WORKS },
  {
    name: 'a name that opens each paragraph, with words around it',
    put: (own: string) => `在${WORKS}的实施过程中，我公司承诺，${own}`,
    found: `在${WORKS}的实施过程中，我公司承诺`,
  },
  {
    name: 'a name that ends each, with words around it',
    put: (own: string) => own.replace('。', `，确保${WORKS}按期完成。`),
    found: `确保${WORKS}按期完成`,
  },
])('$name is one point and no part of the rate', async ({ put, found }) => {
  const { rightTexts, similarity } = await check(fillerParagraphs(8, 1).map(put), [
    `# ${WORKS}`,
    ...fillerParagraphs(8, 2).map(put),
  ])
  expect([rightTexts, similarity]).toEqual([[found], 0])
})

test('a sentence, or most of one, that was put into several passages counts in each', async () => {
  const everywhere = (text: string, seed: number) =>
    fillerParagraphs(8, seed).map((own) => own.slice(0, 40) + text + own.slice(40))
  for (const text of [`。${SENTENCE}。`, '，发现异常，立即断电，通知值班，拍照存档，']) {
    const { similarity, differences } = await check(everywhere(text, 1), everywhere(text, 2))
    expect(similarity).toBeCloseTo(16, -1)
    expect(differences.length).toBeGreaterThanOrEqual(8)
  }
})

test.each([
  { name: 'in two clauses', promise: '每月驻守现场不少于二十五天，未经发包人书面同意不得兼任其他工程的任何职务' },
  { name: 'in one clause', promise: '每月驻守现场不少于二十五天且未经发包人书面同意不得兼任其他工程的任何职务' },
])('a promise $name that was copied for several persons counts for each', async ({ promise }) => {
  const tender = (seed: number, ...persons: string[]) => [
    ...fillerParagraphs(8, seed),
    ...persons.map((person) => `${person}${promise}。`),
  ]
  const left = tender(1, '项目经理李明', '专职安全员张敏', '技术负责人王芳')
  const result = await check(left, tender(2, '陈静作为经理', '总工程师周海', '质量检查员赵永刚'))
  expect(uniq(result.differences.flatMap((point) => point.right_idxes))).toEqual([8, 9, 10])
  expect(result.similarity).toBeGreaterThan(10)
})

test('related parties are found by their names, however short, and by their short names', async () => {
  const nameless = [
    ['名称', '关系', '开户银行'],
    ['有限公司', '全资子公司', ''],
  ]
  const baseline = ['1. 远航公司', '北京宏远建设工程集团有限公司', '本公司与无关公司没有往来', ...nameless]
  const tender = [
    '分包给远航公司。',
    '由北京宏远建设工程集团有限公司供货。',
    '宏远建设负责安装，与无关公司合作。',
    '开户银行由全资子公司指定。',
  ]
  const companies = [{ full_name: '北京宏远建设工程集团有限公司', short_names: ['宏远建设'] }]
  const { differences } = await check(baseline, tender, { companies })
  expect(differences.map((point) => [point.right_box?.text, point.sub_diff_type])).toEqual([
    ['远航公司', undefined],
    ['北京宏远建设工程集团有限公司', undefined],
    ['宏远建设', 'company_abbreviation'],
  ])
})

test('a bank is a related party where it is listed as one, not where companies have their accounts', async () => {
  const baseline = [
    ...[
      ['公司名称', '开户银行'],
      ['远航公司', '工商银行'],
      ['海河公司', '建设银行'],
    ],
    ...[
      ['公司名称', '关联银行'],
      ['明珠公司', '招商银行'],
    ],
    ...['以下为账户信息。', '开户行：', '农业银行', '海河公司'],
    ...[
      ['开户行', '交通银行'],
      ['账号', '6222'],
    ],
  ]
  const banks = ['工商银行', '建设银行', '招商银行', '农业银行', '交通银行']
  const { rightTexts } = await check(baseline, [`账户开在${banks.join('、')}和海河公司。`], { companies: [] })
  expect(uniq(rightTexts).sort()).toEqual(['招商银行', '海河公司'])
})

test('a party that is named everywhere hides none that the baseline lists beside it', async () => {
  const tender = [...fillerParagraphs(25, 7).map((text) => `远航公司${text}`), '分包给海河公司。']
  const { rightTexts } = await check([['远航公司', '海河公司']], tender, { companies: [] })
  expect(countBy(rightTexts)).toEqual({ 远航公司: 20, 海河公司: 1 })
})

test('a representative of one bidder who is a member of the other relates the two', async () => {
  const result = await check(
    ['投标人：（盖单位章）远航公司', '授权代表：（签字）张敏'],
    ['投标人：宏达公司', '授权代表：陈静', '法定代表人：张敏'],
  )
  expect(companyRelation(result)).toMatchObject({
    path: {
      nodes: [{ name: '远航公司' }, { name: '张敏' }, { name: '宏达公司' }],
      links: [{ desc: '授权代表' }, { desc: '法定代表人' }],
    },
  })
})

const CAREER = ['时间', '参加过的项目', '担任职务', '发包人及联系电话']
test.each<{ name: string; rows: Part[]; relates: boolean }>([
  { name: "a client's man", rows: [CAREER, ['2019年', '东山闸', '项目经理', '王建国 025']], relates: false },
  {
    name: "a client's man below the manager's own name",
    rows: [['姓名', '李明'], CAREER, ['2019年', '东山闸', '项目经理', '王建国 025']],
    relates: false,
  },
  {
    name: "a project's client's man",
    rows: [
      ['担任职务', '项目业主联系人'],
      ['项目经理', '王建国 025'],
    ],
    relates: false,
  },
  {
    name: "a supervisor's own staff",
    rows: [
      ['担任职务', '监理人员姓名'],
      ['项目经理', '王建国'],
    ],
    relates: true,
  },
  {
    name: 'a manager in a list of staff below that',
    rows: [CAREER, ['2019年', '东山闸', '施工员', '丁工 025'], ['职务', '姓名'], ['项目经理', '王建国']],
    relates: true,
  },
  { name: "a client's manager", rows: ['业主项目负责人：王建国'], relates: false },
  { name: "the buyer's manager", rows: ['采购人项目负责人：王建国'], relates: false },
  { name: "a supervisor's manager", rows: ['监理单位项目负责人：王建国'], relates: false },
  { name: 'a proposed manager', rows: ['拟派项目经理：王建国'], relates: true },
  { name: 'a manager behind the client', rows: ['发包人：水务局 项目经理：王建国'], relates: true },
  { name: 'the head of a supervisor that bids', rows: ['投标人：南京监理公司 法定代表人：王建国'], relates: true },
  { name: 'surnames with titles', rows: ['项目经理：刘主任', '技术负责人：王工', '法定代表人：李总'], relates: false },
  { name: 'a surname with a longer title', rows: ['项目经理：刘高工', '法定代表人：孙董事长'], relates: false },
  { name: 'a name that begins so', rows: ['项目经理：李总明'], relates: true },
])('$name relates two bidders: $relates', async ({ rows, relates }) => {
  const { review } = await check(['投标人：远航公司', ...rows], ['投标人：宏达公司', ...rows])
  expect(review.correlations.some(({ type, cmp_type }) => type === 'bidding-member' && cmp_type === 1)).toBe(relates)
})

test.each<{ name: string; rows: (bidder: string) => Part[]; relates: boolean }>([
  {
    name: "a maker's, who signs its letter",
    rows: () => ['制造商名称（盖章）：迈科股份有限公司', '电话：0755-26581234', '授权代表（签字）：罗雅文'],
    relates: false,
  },
  {
    name: "a bank's, whose post has no known name",
    rows: () => ['开立人：农业银行宁川分行', '授权代表：罗雅文'],
    relates: false,
  },
  {
    name: "a client's, who signs beside the bidder",
    rows: (bidder) => [
      ['甲方：教育局', `乙方：${bidder}`],
      ['法定代表人：罗雅文', '日期：5月1日'],
    ],
    relates: false,
  },
  {
    name: "the bidder's, who signs beside its client",
    rows: (bidder) => [
      ['甲方：教育局', `乙方：${bidder}`],
      ['日期：5月1日', '法定代表人：罗雅文'],
    ],
    relates: true,
  },
  {
    name: 'that of a bidder that is the maker itself',
    rows: (bidder) => [`制造商名称（盖章）：${bidder}`, '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: 'that of one bidder, which made what the other offers',
    rows: (bidder) => [bidder === '远航公司' ? '投标人（盖章）' : '制造商：远航公司', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, in a summary that also names the buyer",
    rows: () => ['采购人：教育局', '投标报价：壹佰万元', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "a client's, who heads a project, also where a sentence names him with the bidder",
    rows: (bidder) => [
      `由${bidder}承建的机房，经教育局罗雅文验收合格。`,
      '证明单位（盖章）：教育局',
      '验收结论：合格',
      '项目负责人：罗雅文',
    ],
    relates: false,
  },
  {
    name: "a client's, below all others who stand for it",
    rows: (bidder) => {
      const other = bidder === '远航公司' ? '李明' : '张敏'
      return [
        ['甲方', '教育局', '联系人', other],
        ['负责人', other, '经办人', other],
        ['委托代理人', other, '职务', '局长'],
        ['日期', '5月1日', '法定代表人', '罗雅文'],
      ]
    },
    relates: false,
  },
  {
    name: "a client's, who signs for another one, too, in one bid",
    rows: (bidder) => [
      ...(bidder === '远航公司' ? ['业主：第一中学', '法定代表人：罗雅文'] : []),
      ...['甲方：教育局', '法定代表人：罗雅文'],
    ],
    relates: false,
  },
  {
    name: "a client's, whose opinion a form asks for",
    rows: () => ['建设单位意见：合格', '项目负责人：罗雅文'],
    relates: false,
  },
  {
    name: "a client's, whose name is longer in one",
    rows: (bidder) => [`发包人：${bidder === '远航公司' ? '南京市' : ''}水务局`, '法定代表人：罗雅文'],
    relates: false,
  },
  {
    name: "a maker's, below its name alone",
    rows: () => ['迈科股份有限公司', '法定代表人：罗雅文'],
    relates: false,
  },
  {
    name: "a client's, who seals without a label",
    rows: () => ['鼓楼区教育局（盖章）', '授权代表：罗雅文'],
    relates: false,
  },
  {
    name: "a client's, who only seals",
    rows: () => ['甲 方（公章）：', '授权代表：罗雅文'],
    relates: false,
  },
  {
    name: "a client's, whose name stands below its seal",
    rows: (bidder) => [
      ['发包方（章）', '承包方（章）'],
      ['教育局', bidder],
      ['法定代表人：罗雅文', '日期：5月1日'],
    ],
    relates: false,
  },
  {
    name: "a client's, in a table with a column for each party",
    rows: (bidder) => [
      ['', '甲方', '乙方'],
      ['名称', '教育局', bidder],
      ['法定代表人', '罗雅文', bidder === '远航公司' ? '李明' : '张敏'],
    ],
    relates: false,
  },
  {
    name: "a client's, whose signature tells everything",
    rows: () => [
      ['甲方', '教育局', '统一社会信用代码', '11320106'],
      ['住所', '南京', '注册地址', '中山路'],
      ['电话', '83319002', '手机', '有'],
      ['服务热线', '无', '传真', '无'],
      ['邮编', '210008', '电子信箱', '无'],
      ['开户银行', '招商银行', '账号', '1259'],
      ['户名', '教育局', '行号', '3083'],
      ['税务登记', '有', '资质证书', '无'],
      ['身份', '法人', '网址', '无'],
      ['签约地点', '南京', '法定代表人', '罗雅文'],
    ],
    relates: false,
  },
  {
    name: 'that of another guarantor in each',
    rows: (bidder) => [`担保人：恒信（${bidder === '远航公司' ? '江苏' : '安徽'}）担保公司`, '法定代表人：罗雅文'],
    relates: true,
  },
  {
    name: "that of one bidder's client, who is on the other's staff",
    rows: (bidder) => [...(bidder === '远航公司' ? ['甲方：教育局'] : []), '技术负责人：罗雅文'],
    relates: true,
  },
  {
    name: 'that of one bidder, in its contract and in the letter that it wrote for the other',
    rows: (bidder) => [
      ...(bidder === '远航公司'
        ? ['投标人：远航（江苏）公司', '乙方：远航（江苏）公司']
        : ['制造商：远航（江苏）公司']),
      '法定代表人：罗雅文',
    ],
    relates: true,
  },
  {
    name: "the bidder's, below a title that follows a contract",
    rows: () => ['甲方：教育局', '# 项目班子', '技术负责人：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, whom its letter names",
    rows: (bidder) => [`本人罗雅文（性别：女）系${bidder}的法定代表人。`, '甲方：教育局', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, who signs an offer below the buyer",
    rows: () => ['采 购 人：教育局', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, who signs below a sentence to the client",
    rows: () => ['甲方：教育局', '我方承诺质保三年。', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, who signs an offer below the buyer's agency",
    rows: () => ['招标代理机构：衡信咨询公司', '授权代表：罗雅文'],
    relates: true,
  },
  ...['投标人', '投标单位', '供应商'].map((label) => ({
    name: `the bidder's, as “${label}授权代表” tells`,
    rows: () => ['甲方：教育局', `${label}授权代表：罗雅文`],
    relates: true,
  })),
  {
    name: "the bidder's, who signs below a list of goods",
    rows: () => [['制造商', '迈科股份有限公司'], ['产地', '深圳'], '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, whose particulars also tell of others",
    rows: (bidder) => [
      ['投 标 人 名 称', bidder],
      ['分支机构', '没有'],
      ['法定代表人', '罗雅文'],
    ],
    relates: true,
  },
  {
    name: "a client's, who seals an opinion on the bidder",
    rows: (bidder) => [
      ['投标人名称', bidder],
      ['用户单位（盖章）', '教育局'],
      ['项目负责人', '罗雅文'],
    ],
    relates: false,
  },
  {
    name: "the bidder's, where the bidder only seals",
    rows: () => ['甲方：教育局', '响应单位公章：', '授权代表：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, where it seals on a line to write on",
    rows: () => ['投标人名称（公章）：____________', '授权代表签字：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, beside its client's in one line",
    rows: (bidder) => [`甲方：教育局 乙方：${bidder}`, '法定代表人：李明 法定代表人：罗雅文'],
    relates: true,
  },
  ...['服务内容', '工程地址', '项目地址', '竣工日期'].map((label) => ({
    name: `the bidder's engineer, in a list of earlier projects that tells the ${label}`,
    rows: () => [
      ['业主单位', '教育局'],
      [label, '见合同'],
      ['技术负责人', '罗雅文'],
    ],
    relates: true,
  })),
  {
    name: 'somebody whose name is written with another dot',
    rows: (bidder) => [`授权代表：阿依古丽${bidder === '远航公司' ? '·' : '•'}买买提`],
    relates: true,
  },
  {
    name: "the bidder's manager, below the client whose project it was",
    rows: () => ['建设单位：章丘水务局', '项 目 经 理：罗雅文'],
    relates: true,
  },
  {
    name: "the bidder's, who also signs below a bond",
    rows: () => ['授权代表：罗雅文', '担保人：（盖单位章）', '法定代表人：罗雅文'],
    relates: true,
  },
])('the same representative, $name, relates two bidders: $relates', async ({ rows, relates }) => {
  const result = await check(
    ...(['远航公司', '宏达公司'].map((bidder) => [`投标人：${bidder}`, ...rows(bidder)]) as [Part[], Part[]]),
  )
  expect(typeof companyRelation(result)).toBe(relates ? 'object' : 'string')
})

test.each<{ what: string; relates: boolean; labels: string[]; above?: Part[]; below?: Part[] }>([
  {
    what: 'a party, whatever it is called',
    relates: false,
    labels: [
      '委托方',
      '供货商',
      '制造厂名称',
      '厂家全称',
      '客户',
      '业主',
      '出租人',
      '证明单位',
      '鉴定机构',
      '合作企业',
      '担保公司',
    ],
  },
  {
    what: 'one that has no projects with a bidder, whatever the form also says',
    relates: false,
    labels: ['制造商', '制造厂', '生产商', '生产厂', '担保人', '保证人', '保险人'],
    below: [['业务范围', '全国']],
  },
  {
    what: "a company that the table of the bidder's particulars also names",
    relates: true,
    labels: [
      '主管单位',
      '上级公司',
      '控股单位',
      '实际控制人',
      '母公司',
      '开户银行',
      '体系认证机构',
      '社保经办机构',
      '资质证书颁发单位',
      '发证机构',
    ],
  },
  ...['# 共同投标协议', '双方组成联合体。', '各成员盖章'].map((part) => ({
    what: `a member of the consortium, as told by “${part}”`,
    relates: true,
    labels: ['乙方'],
    above: [part],
  })),
])(
  'a representative below $what relates two bidders: $relates',
  async ({ relates, labels, above = [], below = [] }) => {
    const relations = labels.map(async (label) => {
      const rows = [...above, [label, '安捷消防公司'], ...below, ['法定代表人', '罗雅文']]
      return (
        typeof companyRelation(await check(['投标人：远航公司', ...rows], ['投标人：宏达公司', ...rows])) === 'object'
      )
    })
    const related = await Promise.all(relations)
    expect(labels.filter((_, index) => related[index] !== relates)).toEqual([])
  },
)

test('key elements are read by their labels and held against each other', async () => {
  /** The text, with a line's end after so many of its characters. */
  const broken = (text: string, at: number) => fillerParagraphs(1)[0].slice(0, LINE_CHARS - at) + text
  const { review, bidders } = await check(
    [
      '投 标 人（盖章）：北京远航建设集团有限公司（公章）',
      '法定代表人：王五一',
      broken('授权代表：张小敏', 7),
      broken('项目经理：李明', 3),
      '技术负责人：（签字）',
      ['项目经理', '安全员', '质检员'],
      '投标人应当遵守本公司的规定，项目经理负责现场。',
      '投标人 须知所列的代理公司',
      '投标单位：北京远航建设集团有限公司',
      '投标人：北京远航建筑有限公司',
    ],
    [
      '投标人名称：上海宏达工程有限公司',
      ['技术负责人', '姓名', '李明'],
      ['法定代表人', '赵六'],
      ['项目经理', '安全员', '质检员'],
    ],
  )
  const told = (findings: typeof review.correlations) =>
    findings.map(({ type, cmp_type, left_text, right_text }) => [type, cmp_type, left_text, right_text])

  expect(bidders).toEqual(['北京远航建设集团有限公司', '上海宏达工程有限公司'])
  expect(told(review.correlations)).toEqual([
    ['company-info', 2, '北京远航建设集团有限公司', '上海宏达工程有限公司'],
    ['company-info', -1, '北京远航建筑有限公司', undefined],
    ['accredit-info', -1, '张小敏', undefined],
    ['bidding-member', 1, '李明', '李明'],
    ['bidding-member', 2, '王五一', '赵六'],
  ])
  expect(told(review.recheck_relations.left)).toEqual([
    ['recheck-company-info', 1, '北京远航建设集团有限公司', '北京远航建设集团有限公司'],
    ['recheck-company-info', 2, '北京远航建设集团有限公司', '北京远航建筑有限公司'],
  ])
  expect(review.recheck_relations.right).toEqual([])
})

test('beside a workbook no names are compared, so none lacks its counterpart', async () => {
  const checker = new RepeatChecker()
  const workbook = checker.prepare({ body: [], pages: [], page_header: [], page_footer: [] })
  const tender = checker.prepare(await readPdf(await typeset(['项目经理：李明']), 'tender.pdf'))
  expect(checker.check(workbook, tender, SIMILAR).review.correlations).toEqual([])
})
