import { cell, field, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { makeXlsx } from '@tests/fixtures/makeXlsx'
import { priceWorkbook, wordContract } from '@tests/fixtures/officeContracts'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { strToU8 } from 'fflate'
import { expect, test } from 'vitest'

const WORKBOOKS = ['a.xlsx', 'b.xlsx']

test('two contracts: every changed amount is marked on its characters, and nothing else but the new number', async () => {
  const { marks } = await compareOfficeFiles(wordContract(false), wordContract(true))
  expect(marks).toEqual([
    ['chars_change', '100', '150'],
    ['chars_change', '200', '250'],
    ['cells_change', '300', '350'],
    ['cells_change', '400', '450'],
    ['cells_change', '80', ''],
    ['cells_change', '', '80'],
    ['chars_change', '500', '550'],
    ['chars_change', '600', '650'],
    ['chars_change', '☐', '☒'],
    ['chars_change', '☐', '☑'],
    ['chars_change', '900', '950'],
    ['chars_change', '700', '750'],
    ['para_insert', 'after 备件押金 700', '第二条 任何一方均可提请仲裁。'],
    ['chapter_numeral', '第二条', '第三条'],
    ['chars_change', '不', '不'],
    ['chars_change', '800', '850'],
    ['chars_change', '1200', '1250'],
    ['page_header', '1000', '1050'],
    ['page_footer', '1100', '1150'],
  ])
})

test('two workbooks: the same, with a row and a sheet inserted and an amount moved', async () => {
  const { marks } = await compareOfficeFiles(priceWorkbook(false), priceWorkbook(true), WORKBOOKS)
  expect(marks).toEqual([
    ['cells_change', '1,200.00', '1,250.00'],
    ['cells_change', '80', ''],
    ['cells_change', '', '80'],
    ['cells_change', '200', '250'],
    ['line_insert', 'after 42设备4010', '43保险77'],
    ['cells_change', '1.004', '1.001'],
    ['cells_change', '300', '350'],
    ['cells_change', '400', '450'],
    ['cells_change', '500', '550'],
    ['cells_change', '600', '650'],
    ['cells_change', '700', '750'],
    ['table_insert', 'after 1底价700', '表备件…1滤芯30'],
  ])
})

const TEXT = paragraph('双方应当全面履行各自的义务。')
const whiteTexts = (color: string) =>
  paragraph(run('面积 ') + run('102', color) + run(' 平方米')) +
  paragraph(run('单价 900 元', `${color}<w:shd w:val="clear" w:fill="1F4E79"/>`)) +
  paragraph(run('总价 91800 元', color), '<w:shd w:val="clear" w:fill="1F4E79"/>') +
  table([cell(paragraph(run('项目', color))), '数量'])
const BACKDROP = paragraph(
  '<w:r><w:pict><v:rect style="position:absolute;z-index:-1" fillcolor="navy"/></w:pict></w:r>',
)
const area = (properties: string) =>
  makeDocx(paragraph(run('场地的面积为 10') + run('2', properties) + run(' 平方米，位于二层')))
/** A section for each number, which tells its header. */
const underHeaders = (...headers: number[]) =>
  makeDocx(
    headers
      .map((own) => paragraph('租金', `<w:sectPr><w:headerReference w:type="default" r:id="header${own}"/></w:sectPr>`))
      .join(''),
    { headers: ['甲方', '乙方'] },
  )
const over = (columns: number, text: string) => cell(text, `<w:gridSpan w:val="${columns}"/>`)
/** The same over two columns, as some programs write it: two cells, of which the second one is a part of the first. */
const joined = (text: string, further = '') => [
  cell(text, '<w:hMerge w:val="restart"/>'),
  cell(further, '<w:hMerge w:val="continue"/>'),
]
const REGIONS = ['项目', '北区', '南区', '海外']
/** A cell over three columns that reaches down to the rows in which it is given without a text. */
const tall = (text?: string) =>
  cell(text ?? '<w:p/>', `<w:gridSpan w:val="3"/><w:vMerge${text === undefined ? '' : ' w:val="restart"'}/>`)
/** In the last row the border behind the first column was dragged by `width` points. */
const dragged = (width: number, ...rows: string[][]) =>
  makeDocx(
    table(...rows).replace(
      '<w:tr>',
      `<w:tblGrid>${[80, width, 80].map((own) => `<w:gridCol w:w="${20 * own}"/>`).join('')}</w:tblGrid>$&`,
    ),
  )
/** Below a heading, a line whose texts stand at tab stops. */
const tabbed = (...texts: string[]) => {
  const stops = [3000, 6000].map((place) => `<w:tab w:val="left" w:pos="${place}"/>`).join('')
  const line = (own: string[]) =>
    paragraph(own.map((text) => run(text)).join('<w:r><w:tab/></w:r>'), `<w:tabs>${stops}</w:tabs>`)
  return makeDocx(TEXT + line(['项目', '净价', '含税价']) + line(texts))
}
/** The blocks of one cell, with the paragraph at its end that Word asks for. */
const cellOf = (...blocks: string[]) => cell(`${blocks.join('')}<w:p/>`)
const [WATER, HEATING, GARAGE] = [
  ['水费', '20'],
  ['暖气', '30'],
  ['车库', '80'],
]
const offer = (...cells: string[]) => makeDocx(TEXT + table(['包含', '不含'], cells) + paragraph('单位：元'))
const [DUES, BOARD, OFFICERS, BOATS] = [
  ['DUES', 'Members pay the annual dues by the first of March.'],
  ['BOARD', 'Five directors are elected by the members for two years.'],
  ['OFFICERS', 'The treasurer keeps the accounts and reports every quarter.'],
  ['BOATS', 'Each boat goes back to its rack after the training.'],
]
const articles = (...texts: string[][]) =>
  makeDocx(
    texts
      .flatMap(([title, clause], index) => [
        `ARTICLE ${['I', 'II', 'III', 'IV'][index]}`,
        title,
        `Sec. ${index + 1}.1 ${clause}`,
      ])
      .map((text) => paragraph(text))
      .join(''),
  )
const withPicture = (content: string) =>
  makeDocx(paragraph(`${run('请在此处加盖公章')}<w:r><w:drawing><a:blip r:embed="seal"/></w:drawing></w:r>`), {
    others: [{ path: 'word/seal.png', type: 'image', content: strToU8(content) }],
  })

test.each([
  { name: 'bold is no difference', left: area(''), right: area('<w:b/>'), marks: [] },
  {
    name: 'raised text',
    left: area(''),
    right: area('<w:vertAlign w:val="superscript"/>'),
    marks: [['chars_change', '102', '102']],
  },
  {
    name: 'text raised by its place',
    left: area('<w:position w:val="1"/>'),
    right: area('<w:position w:val="8"/>'),
    marks: [['chars_change', '102', '102']],
  },
  { name: 'text raised by half a point', left: area(''), right: area('<w:position w:val="1"/>'), marks: [] },
  {
    name: 'a heading of another level',
    left: makeDocx(paragraph('定义', '<w:outlineLvl w:val="0"/>')),
    right: makeDocx(paragraph('定义', '<w:outlineLvl w:val="1"/>')),
    marks: [['document_catalog_level', '定义', '定义']],
  },
  {
    name: 'a space that makes two words of one',
    left: makeDocx(paragraph('This binds anyone who signs it.')),
    right: makeDocx(paragraph('This binds any one who signs it.')),
    marks: [['chars_change', 'anyone', 'any one']],
  },
  {
    name: 'the number of pages in a header',
    left: makeDocx(TEXT, { headers: [run('Page ') + field('PAGE', '1') + run(' of ') + field('NUMPAGES', '3')] }),
    right: makeDocx(TEXT, { headers: [run('Page ') + field('PAGE', '1') + run(' of ') + field('NUMPAGES', '4')] }),
    marks: [],
  },
  {
    name: 'a section under the header of an earlier one',
    left: underHeaders(0, 1, 0),
    right: underHeaders(0, 1, 1),
    marks: [['page_header', '乙方', 'after 甲方']],
  },
  {
    name: 'a merged cell that no longer covers the next row',
    left: makeDocx(
      table(['一月', cell('500', '<w:vMerge w:val="restart"/>')], ['二月', cell('<w:p/>', '<w:vMerge/>')]),
    ),
    right: makeDocx(table(['一月', '500'], ['二月', ''])),
    marks: [['cells_change', '500', '']],
  },
  ...['500', '500万元'].map((amount) => ({
    name: `${amount} that no longer counts for the next column, below a title that spans as many as before`,
    left: makeDocx(table([over(2, '租金')], ['北区', '南区'], [over(2, amount)])),
    right: makeDocx(table([over(2, '租金')], ['北区', '南区'], [amount, ''])),
    marks: [['cells_change', amount, '']],
  })),
  ...['500万元', '免费'].map((text) => ({
    name: `${text} that no longer counts for the next column`,
    left: makeDocx(table(REGIONS, ['运费', over(2, text), '80'])),
    right: makeDocx(table(REGIONS, ['运费', text, '', '80'])),
    marks: [['cells_change', text, '']],
  })),
  ...['城南供水管网改造', '500'].map((text) => ({
    name: `${text} that fills a blank over three columns and two rows is one difference`,
    left: makeDocx(table(REGIONS, ['运费', tall('')], ['保险', tall()])),
    right: makeDocx(table(REGIONS, ['运费', tall(text)], ['保险', tall()])),
    marks: [['cells_change', '', text]],
  })),
  {
    name: 'an amount that now counts for a row more, over three columns',
    left: makeDocx(table(REGIONS, ['运费', tall('500')], ['保险', over(3, '')])),
    right: makeDocx(table(REGIONS, ['运费', tall('500')], ['保险', tall()])),
    marks: [['cells_change', '', '500']],
  },
  {
    name: 'an amount that now counts for a column of its neighbour',
    left: makeDocx(table(REGIONS, ['运费', over(2, '500'), '80'])),
    right: makeDocx(table(REGIONS, ['运费', '500', over(2, '80')])),
    marks: [
      ['cells_change', '500', '80'],
      ['cells_change', '80', '80'],
    ],
  },
  ...[
    { name: 'a cell over two columns is the same when it is written as two', further: '', marks: [] },
    {
      name: 'what the second of two joined cells says',
      further: '另付税款',
      marks: [['cells_change', '', '另付税款']],
    },
  ].map(({ further, ...expected }) => ({
    ...expected,
    left: makeDocx(table(REGIONS, ['运费', over(2, '500'), '80'])),
    right: makeDocx(table(REGIONS, ['运费', ...joined('500', further), '80'])),
  })),
  {
    name: 'what names a row is the same over one column and over two',
    left: makeDocx(table(REGIONS, [over(2, '合计'), '500', '80'])),
    right: makeDocx(table(REGIONS, ['合计', '', '500', '80'])),
    marks: [],
  },
  ...[
    { name: 'a border that was dragged a little moves no amount', width: 4, marks: [] },
    {
      name: 'an amount that leaves a narrow column does',
      width: 40,
      marks: [
        ['cells_change', '500', '运费'],
        ['cells_change', '500', '500'],
      ],
    },
  ].map(({ width, ...expected }) => ({
    ...expected,
    left: dragged(width, ['项目', over(2, '租金')], ['运费', over(2, '500')], [over(2, '保险'), '70']),
    right: dragged(width, ['项目', over(2, '租金')], [over(2, '运费'), '500'], [over(2, '保险'), '70']),
  })),
  {
    name: 'an amount that a tab puts under another heading',
    left: tabbed('安装费', '1,200'),
    right: tabbed('安装费', '', '1,200'),
    marks: [
      ['cells_change', '1,200', ''],
      ['cells_change', '', '1,200'],
    ],
  },
  {
    name: 'an amount that needs one tab less behind a longer text',
    left: tabbed('安装费', '', '1,200'),
    right: tabbed('安装费，含三年的维护保养和全部备件', '1,200'),
    marks: [['line_replace', '', '，含三年的维护保养和全部备件']],
  },
  { name: 'hidden text', left: area(''), right: area('<w:vanish/>'), marks: [['chars_change', '102', '102']] },
  {
    name: 'text that became white on the white page, but not on a colour or in a table, which may have one',
    left: makeDocx(whiteTexts('')),
    right: makeDocx(whiteTexts('<w:color w:val="FFFFFF"/>')),
    marks: [['chars_change', '102', '102']],
  },
  {
    name: 'white text over a shape, as on a title page',
    left: makeDocx(whiteTexts('') + BACKDROP),
    right: makeDocx(whiteTexts('<w:color w:val="FFFFFF"/>') + BACKDROP),
    marks: [],
  },
  {
    name: 'another picture',
    left: withPicture('a'),
    right: withPicture('b'),
    marks: [['chars_change', '[图片]', '[图片]']],
  },
  {
    name: 'markup, line breaks and unseen characters before a change move no mark',
    left: makeDocx(paragraph(`${run('&lt;b&gt;&#x200b;甲方&#13;')}<w:r><w:br/></w:r>${run('😀应当付款 5 元')}`)),
    right: makeDocx(paragraph(`${run('&lt;b&gt;甲方')}<w:r><w:br/></w:r>${run('😀应当付款 6 元')}`)),
    marks: [['chars_change', '5', '6']],
  },
  {
    name: 'a header and a footer that one side lacks stand at the edges of its text',
    left: makeDocx(TEXT + paragraph('末段')),
    right: makeDocx(TEXT + paragraph('末段'), { headers: ['机密'], footers: ['草稿'] }),
    marks: [
      ['page_header', 'before 双方应当全面履行', '机密'],
      ['page_footer', 'after 末段', '草稿'],
    ],
  },
  {
    name: 'a paragraph that follows a table is missed after the table, not in it',
    left: makeDocx(table(['a', '1'], ['b', '2'])),
    right: makeDocx(table(['a', '1'], ['b', '2']) + TEXT),
    marks: [['para_insert', 'after a1b2', '双方应当全面履行各自的义务。']],
  },
  {
    name: 'a row that goes to the table in the next cell',
    left: offer(cellOf(table(WATER, HEATING)), cellOf(table(GARAGE))),
    right: offer(cellOf(table(WATER)), cellOf(table(HEATING, GARAGE))),
    marks: [
      ['line_delete', '暖气30', 'after 水费20'],
      ['line_insert', 'before 车库80', '暖气30'],
    ],
  },
  {
    name: 'a row that is gone, while the table in the next cell has the same one',
    left: offer(cellOf(table(WATER, HEATING)), cellOf(table(HEATING, GARAGE))),
    right: offer(cellOf(table(WATER)), cellOf(table(HEATING, GARAGE))),
    marks: [['line_delete', '暖气30', 'after 水费20']],
  },
  {
    name: 'a table that goes to the next cell',
    left: offer(cellOf(table(WATER, HEATING)), ''),
    right: offer('', cellOf(table(WATER, HEATING))),
    marks: [
      ['table_delete', '水费20…暖气30', 'after 包含不含水费20'],
      ['table_insert', 'after 水费20暖气30', '水费20…暖气30'],
    ],
  },
  {
    name: 'text that goes to the other side of a table in its cell',
    left: offer(cellOf(paragraph('押金 50'), table(WATER), paragraph('按月')), '无'),
    right: offer(cellOf(table(WATER), paragraph('押金 50'), paragraph('按月')), '无'),
    marks: [['cells_change', '押金 50…', '押金 50']],
  },
  {
    name: 'a row that goes from one table to the next',
    left: makeDocx(`${table(WATER, HEATING)}<w:p/>${table(GARAGE)}`),
    right: makeDocx(`${table(WATER)}<w:p/>${table(HEATING, GARAGE)}`),
    marks: [
      ['line_delete', '暖气30', 'after 水费20'],
      ['line_insert', 'before 车库80', '暖气30'],
    ],
  },
  {
    name: 'all that a cell holds goes to the table in the cell below',
    left: makeDocx(TEXT + table([cellOf(table(WATER))], [cellOf(table(HEATING, GARAGE))])),
    right: makeDocx(TEXT + table([''], [cellOf(table(WATER, HEATING, GARAGE))])),
    marks: [
      ['table_delete', '水费20', 'after 双方应当全面履行'],
      ['line_insert', 'before 暖气30', '水费20'],
    ],
  },
  {
    name: 'a table parted in two keeps its rows',
    left: makeDocx(table(WATER, HEATING, GARAGE)),
    right: makeDocx(`${table(WATER, HEATING)}<w:p/>${table(GARAGE)}`),
    marks: [],
  },
  {
    name: 'the tables in a row stay what they are when it gets a cell more',
    left: makeDocx(table(['甲', cellOf(table(WATER, HEATING)), cellOf(table(GARAGE))])),
    right: makeDocx(table(['甲', '乙', cellOf(table(WATER, HEATING)), cellOf(table(GARAGE))])),
    marks: [['line_replace', '', '乙']],
  },
  {
    name: 'an article is put in where a number stands alone above each, and one of the first words of a clause changes',
    left: articles(DUES, BOARD, OFFICERS),
    right: articles(BOATS, DUES, ['BOARD', 'Seven directors are elected by the members for two years.'], OFFICERS),
    marks: [
      ['para_insert', 'after ARTICLE ', 'BOATS'],
      ['para_insert', 'after ARTICLE ', 'Sec. 1.1 Each boat goes back to its rack after the training.'],
      ['para_insert', 'after ARTICLE ', 'ARTICLE II'],
      ['chars_change', '1.1', '2.1'],
      ['chars_replace', 'II', 'III'],
      ['chars_change', '2.1 Five', '3.1 Seven'],
      ['chars_replace', 'III', 'IV'],
      ['chars_change', '3.1', '4.1'],
    ],
  },
])('$name', async ({ left, right, marks }) => {
  expect((await compareOfficeFiles(left, right)).marks).toEqual(marks)
})

test('a date counts by its value, unless its format says more', async () => {
  const dates = (...formats: (string | number)[]) =>
    makeXlsx({
      name: 'S',
      rows: formats.map((format, row) => [`第${row}期付款日期`, { value: 45356 + 40 * row, format }]),
    })
  const { marks } = await compareOfficeFiles(dates(31, 'yyyy年m月前'), dates('m/d/yyyy', 'yyyy年m月后'), WORKBOOKS)
  expect(marks).toEqual([['cells_change', '前', '后']])
})

test('sheets pair by name, the rest by order; an amount that moves into an unused column is seen', async () => {
  const [first, second] = [
    { name: '一', rows: [['甲', 1]] },
    { name: '二', rows: [['乙方运费', 2]] },
  ]
  const renamed = { name: '三', rows: [['乙方运费', null, 2]] }
  const { marks } = await compareOfficeFiles(makeXlsx(first, second), makeXlsx(renamed, first), WORKBOOKS)
  expect(marks.map(([, ...texts]) => texts)).toEqual([
    ['二', '三'],
    ['2', ''],
    ['', '2'],
  ])
})

const [HOSE, PUMP, VALVE] = [
  ['Hose', 'yes', 'steel', 'no', 'store'],
  ['Pump', 'yes', 'text'],
  ['Valve', 'no', 'steel', 'no', 'store'],
]
const phones = (name: string, code: number, length: number) => ({
  name,
  rows: Array.from({ length }, (_, index) => [`${name} ${index}`, `+${code} ${50 + index} ${700 + 37 * index}`]),
})
const [ASIA, AFRICA, AMERICA] = [phones('Asia', 96, 20), phones('Africa', 98, 30), phones('America', 97, 10)]

test.each([
  {
    name: 'a row is put in, another one struck out, and cells take the text of others',
    left: [
      {
        name: 'List',
        rows: [PUMP, VALVE, ['Pipe', 'yes', 'brass', null, 'site'], ['Elbow', 'no', 'text', 'yes', 'store']],
      },
    ],
    right: [
      {
        name: 'List',
        rows: [HOSE, PUMP, ['Pipe', 'yes', 'brass', null, 'store'], ['Elbow', 'no', 'text', 'yes', 'yes']],
      },
    ],
    marks: [
      ['after 表List', '1Hoseyessteelnostore'],
      ['2Valvenosteelnostore', 'after 2Pumpyes'],
      ['site', 'store'],
      ['store', 'yes'],
    ],
  },
  {
    name: 'sheets change places, and one has another number',
    left: [ASIA, AFRICA, AMERICA],
    right: [ASIA, AMERICA, { ...AFRICA, rows: AFRICA.rows.with(4, ['Africa 4', '+98 54 849']) }],
    marks: [['848', '849']],
  },
])('two workbooks: where $name, equal cells stay what they are', async ({ left, right, marks }) => {
  const compared = await compareOfficeFiles(makeXlsx(...left), makeXlsx(...right), WORKBOOKS)
  expect(compared.marks.map(([, ...texts]) => texts)).toEqual(marks)
})
