import { randomBytes } from 'node:crypto'
import {
  cell,
  checkBox,
  field,
  level,
  makeDocx,
  noteReference,
  numbered,
  paragraph,
  run,
  table,
  textBox,
} from '@tests/fixtures/makeDocx'
import { makeXlsx } from '@tests/fixtures/makeXlsx'
import { strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { Refusal } from '../../documents/Refusal'
import { type Block, runsText } from '../OfficeDocument'
import { formatNumber } from './formatNumber'
import { readWord } from './readWord'

function textsOf(blocks: Block[]): string[] {
  return blocks.flatMap((block) => {
    if (block.kind === 'paragraph') return runsText(block.runs)
    return block.rows.map(({ cells }) =>
      cells.map((each) => (each.coveredBy ? '^' : textsOf(each.blocks).join('/'))).join('|'),
    )
  })
}

const list = (id: number, abstract: number, overrides = '') =>
  `<w:num w:numId="${id}"><w:abstractNumId w:val="${abstract}"/>${overrides}</w:num>`
const abstract = (id: number, content: string) => `<w:abstractNum w:abstractNumId="${id}">${content}</w:abstractNum>`
/** A numbered paragraph that ends a section. */
const ending = (content: string) =>
  `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:sectPr/></w:pPr>${content}</w:p>`
const styled = (text: string, style: string) => paragraph(text, `<w:pStyle w:val="${style}"/>`)
/** A cell over several columns, as some programs write it: one that begins it, and others that go on from that. */
const [BEGUN, GOING_ON] = ['<w:hMerge w:val="restart"/>', '<w:hMerge w:val="continue"/>']
const math = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`

test.each([
  {
    name: 'levels start anew below a new clause',
    body: [0, 1, 2, 2, 1, 2, 0, 1].map((depth) => numbered('x', 1, depth)),
    texts: ['第一条 x', '1.1 x', '(a) x', '(b) x', '1.2 x', '(a) x', '第二条 x', '2.1 x'],
  },
  {
    name: 'lists of one definition count on together, unless one restarts',
    body: [1, 2, 3, 3, 0].map((id) => numbered('x', id)),
    numbering:
      abstract(0, level(0, 'decimal', '%1.')) +
      list(1, 0) +
      list(2, 0) +
      list(3, 0, '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="7"/></w:lvlOverride>'),
    texts: ['1. x', '2. x', '7. x', '8. x', 'x'],
  },
  {
    name: 'the first level is meant where none is stated',
    body: [0, 1, 0].map((depth) => numbered('x', 1, depth)),
    numbering: (
      abstract(0, level(0, 'decimal', '%1.') + level(1, 'decimal', '%1.%2')) +
      list(1, 0, '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="7"/></w:lvlOverride>')
    ).replaceAll(' w:ilvl="0"', ''),
    texts: ['7. x', '7.1 x', '8. x'],
  },
  {
    name: 'a level that never restarts',
    body: [0, 1, 0, 1].map((depth) => numbered('x', 1, depth)),
    numbering:
      abstract(0, level(0, 'upperRoman', '%1') + level(1, 'decimal', '§%2', '<w:lvlRestart w:val="0"/>')) + list(1, 0),
    texts: ['I x', '§1 x', 'II x', '§2 x'],
  },
  {
    name: 'numbering by style, through a style that is based on another',
    body: [styled('x', 'Top'), styled('x', 'Sub'), styled('x', 'Own')],
    numbering:
      abstract(0, level(0, 'decimal', '%1') + level(1, 'decimal', '%1.%2', '<w:pStyle w:val="Sub"/>')) + list(1, 0),
    styles: `<w:style w:styleId="Top"><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style>
      <w:style w:styleId="Sub"><w:basedOn w:val="Top"/></w:style><w:style w:styleId="Own"><w:basedOn w:val="Top"/></w:style>`,
    texts: ['1 x', '1.1 x', '2 x'],
  },
  {
    name: 'what only ends a section is not counted, but a line that is left empty is',
    body: [
      numbered('a'),
      ending(''),
      ending('<w:r><w:rPr><w:b/></w:rPr><w:lastRenderedPageBreak/><w:t></w:t></w:r>'),
      ending(`<w:del>${run('gone')}</w:del>`),
      numbered('b'),
      ending(run('c')),
      numbered('<w:r/>'),
      numbered('d'),
      paragraph(run('e'), '<w:rPr><w:del/></w:rPr>'),
      ending(''),
      numbered('f'),
    ],
    texts: ['第一条 a', '第二条 b', '第三条 c', '第四条 ', '第五条 d', '第六条 e', '第七条 f'],
  },
  {
    name: 'digits for letters keep their zero',
    body: [0, 1, 1, 2].map((depth) => numbered('x', 1, depth)),
    numbering:
      abstract(
        0,
        level(0, 'upperRoman', 'Article %1.') +
          level(1, 'decimalZero', 'Section %1.%2', '<w:isLgl/>') +
          level(2, 'upperLetter', '%1.%3', '<w:isLgl/>'),
      ) + list(1, 0),
    texts: ['Article I. x', 'Section 1.01 x', 'Section 1.02 x', '1.1 x'],
  },
  {
    name: 'a number has the capitals of its paragraph, unless its level says otherwise',
    body: [0, 1].map((depth) =>
      paragraph('x', `<w:numPr><w:ilvl w:val="${depth}"/><w:numId w:val="1"/></w:numPr><w:rPr><w:caps/></w:rPr>`),
    ),
    numbering:
      abstract(
        0,
        level(0, 'decimal', 'Part %1') +
          level(1, 'lowerLetter', 'no. %2').replace('</w:lvl>', '<w:rPr><w:caps w:val="0"/></w:rPr>$&'),
      ) + list(1, 0),
    texts: ['PART 1 x', 'no. a x'],
  },
  {
    name: 'tracked changes count as accepted',
    body: [
      paragraph(
        `${run('a')}<w:del><w:r><w:delText>b</w:delText><w:tab/></w:r></w:del><w:ins>${run('c')}</w:ins>`,
        '<w:rPr><w:del/></w:rPr>',
      ),
      paragraph(`<w:moveFrom>${run('d')}</w:moveFrom><w:moveTo>${run('e')}</w:moveTo>`),
      numbered(`<w:del>${run('gone')}</w:del>`).replace('</w:pPr>', '<w:rPr><w:del/></w:rPr>$&'),
      numbered('f'),
      `<w:tbl><w:tr><w:trPr><w:del/></w:trPr>${cell('g')}</w:tr><w:tr>${cell('h')}</w:tr></w:tbl>`,
    ],
    texts: ['ace', '第一条 f', 'h'],
  },
  {
    name: 'elements that nobody knows are looked into',
    body: [
      `<w:future>${paragraph(`<w:smartTag><w:hyperlink r:id="nowhere">${run('a')}</w:hyperlink></w:smartTag>`)}</w:future>`,
      `<w:tbl><w:sdt><w:sdtContent><w:tr><w:customXml>${cell('b')}</w:customXml>${cell('')}</w:tr></w:sdtContent></w:sdt></w:tbl>`,
      run('c'),
    ],
    texts: ['a', 'b|', 'c'],
  },
  {
    name: 'fields give their result, or what Word draws for them',
    body: [
      paragraph(field('DATE', '3月5日') + field('XE "index"', '') + field('EQ \\f(1,2)', '') + checkBox(true)),
      paragraph(
        field(
          'FORMDROPDOWN',
          '',
          '<w:ffData><w:ddList><w:result w:val="1"/><w:listEntry w:val="甲"/><w:listEntry w:val="乙"/></w:ddList></w:ffData>',
        ),
      ),
      paragraph(field(`IF </w:instrText></w:r>${field('REF a', '7')}<w:r><w:instrText> = 7`, '丙')),
    ],
    texts: ['3月5日{EQ \\f(1,2)}☒', '乙', '丙'],
  },
  {
    name: 'a button shows its text, also the number of an equation, which other fields give; a hidden one shows nothing',
    body: [
      paragraph(field('MACROBUTTON Fill \\* MERGEFORMAT [Your name]', '')),
      paragraph(
        field(
          `MACROBUTTON Refer </w:instrText></w:r>${field('SEQ eq \\h', '')}<w:r><w:instrText>(</w:instrText></w:r>${field('SEQ eq', '').replace('<w:r><w:fldChar w:fldCharType="end"', '<w:r><w:instrText>7</w:instrText></w:r>$&')}<w:r><w:instrText>)`,
          '',
        ),
      ),
      paragraph(
        field('MACROBUTTON Edit Chapter 1', '').replace('<w:instrText>', '<w:rPr><w:vanish/></w:rPr>$&') + run('a'),
      ),
    ],
    texts: ['[Your name]', '(7)', 'a'],
  },
  {
    name: 'a field that never ends hides nothing',
    body: [paragraph('<w:r><w:fldChar w:fldCharType="begin"/></w:r>'), paragraph('a')],
    texts: ['a'],
  },
  {
    name: 'signs that are elements',
    body: [
      paragraph(
        '<w:r><w:t>a</w:t><w:noBreakHyphen/><w:sym w:font="Symbol" w:char="F0A3"/><w:sym w:font="Webdings" w:char="F021"/></w:r>',
      ),
    ],
    texts: ['a-≤[Webdings 21]'],
  },
  {
    name: 'signs of a symbol font, with the font and copied without it',
    body: [
      run('\uf06c\uf081', '<w:rFonts w:ascii="Wingdings"/>'),
      run('\uf06c\uf06e\uf021', '<w:rFonts w:ascii="SimSun"/>'),
    ],
    texts: ['●①', '●■[SimSun 21]'],
  },
  {
    name: 'direction marks that change nothing, and those that turn a range around',
    body: [run('1\u200e,000'), run('5 \u200e- 9 \u202bA'), run('5 \u200e- 9 א')].map((text) => paragraph(text)),
    texts: ['1,000', '5 \u200e- 9 \u202bA', '5 \u200e- 9 א'],
  },
  {
    name: 'a fraction keeps its parts apart',
    body: [paragraph(`<m:oMath><m:f><m:num>${math('1')}</m:num><m:den>${math('2+x')}</m:den></m:f></m:oMath>`)],
    texts: ['1/(2+x)'],
  },
  {
    name: 'a text box once, after its paragraph; notes at the end, numbered as they are referred to',
    body: [
      paragraph(
        run('a') + textBox('box') + noteReference('endnote') + noteReference('footnote', 2) + noteReference('footnote'),
      ),
    ],
    footnotes: ['one', 'two'],
    endnotes: ['end'],
    texts: ['ai12', 'box', '1 two', '2 one', 'i end'],
  },
  {
    name: 'tabs lead to columns below headings, but none to a clause',
    body: [
      ['Item', 'Net', 'Gross'],
      ['Rent', '', '500'],
      ['1.', '(a)', 'The lessee pays the rent in advance, and keeps the rooms, the garden and the garage clean.'],
      ['', '(b)', 'Pets are welcome.'],
    ].map((texts) =>
      paragraph(
        texts.map((text) => run(text)).join('<w:r><w:tab/></w:r>'),
        '<w:tabs><w:tab w:val="left" w:pos="720"/><w:tab w:val="left" w:pos="1440"/></w:tabs>',
      ),
    ),
    texts: [
      'Item|Net|Gross',
      'Rent||500',
      '1.\t(a)\tThe lessee pays the rent in advance, and keeps the rooms, the garden and the garage clean.',
      '\t(b)\tPets are welcome.',
    ],
  },
  {
    name: 'tabs lead to columns also where their places are stated with a unit',
    body: [
      ['Item', 'Net', 'Gross'],
      ['Rent', '', '500'],
    ].map((texts) =>
      paragraph(
        texts.map((text) => run(text)).join('<w:r><w:tab/></w:r>'),
        '<w:tabs><w:tab w:val="start" w:pos="36pt"/><w:tab w:val="start" w:pos="2.54cm"/></w:tabs>',
      ),
    ),
    texts: ['Item|Net|Gross', 'Rent||500'],
  },
  {
    name: 'text in a cell that a merge covers is kept',
    body: [table([cell('a', '<w:vMerge w:val="restart"/>'), 'b'], [cell('c', '<w:vMerge/>'), 'd'])],
    texts: ['a/c|b', '^|d'],
  },
  {
    name: 'a cell over two columns that is written as two, and what the second one says',
    body: [
      table([cell('a', BEGUN), cell('', GOING_ON), 'b'], ['c', 'd', 'e']),
      table([cell('a', BEGUN), cell('c', GOING_ON), 'b']),
      table(
        [cell('a', `${BEGUN}<w:vMerge w:val="restart"/>`), cell('', `${GOING_ON}<w:vMerge w:val="restart"/>`), 'b'],
        [cell('', `${BEGUN}<w:vMerge/>`), cell('c', `${GOING_ON}<w:vMerge/>`), 'd'],
      ),
    ],
    texts: ['a|b', 'c|d|e', 'a/c|b', 'a/c|b', '^|d'],
  },
  {
    name: 'cells that go on from none stand alone',
    body: [table([cell('a', GOING_ON), cell('b', GOING_ON), 'c', cell('d', GOING_ON)])],
    texts: ['a|b|c|d'],
  },
  {
    name: 'the number of an empty line that a merge covers is counted, but not seen',
    body: [
      table(
        [cell(numbered(''), '<w:vMerge w:val="restart"/>'), 'a'],
        [cell(numbered(''), '<w:vMerge/>'), 'b'],
        [cell(numbered('')), 'c'],
      ),
    ],
    texts: ['第一条 |a', '^|b', '第三条 |c'],
  },
])('$name', ({ name, body, texts, ...parts }) => {
  expect(textsOf(readWord(makeDocx(body.join(''), parts), 'a.docx').body)).toEqual(texts)
})

test('a bullet that is a picture is read as that, not as the sign in its stead', () => {
  const image = '<w:pict><v:shape><v:imagedata r:id="tick"/></v:shape></w:pict>'
  const file = makeDocx(numbered('x'), {
    numbering:
      `<w:numPicBullet w:numPicBulletId="3">${image}</w:numPicBullet>` +
      abstract(0, level(0, 'bullet', 'λ', '<w:lvlPicBulletId w:val="3"/>')) +
      list(1, 0),
    others: [{ path: 'word/tick.png', type: 'image', content: 'ticked' }],
  })
  // both parts refer to the picture by the same id
  const { 'word/_rels/document.xml.rels': relationships, ...parts } = unzipSync(file)
  const related = { 'word/_rels/document.xml.rels': relationships, 'word/_rels/numbering.xml.rels': relationships }
  const { body } = readWord(zipSync({ ...parts, ...related }), 'a.docx')
  expect(textsOf(body)).toEqual(['[图片] x'])
})

test('each header is given once, however it is cut into runs', () => {
  const { headers } = readWord(
    makeDocx(paragraph('x'), { headers: ['编号 7', '封面', run('编号', '<w:b/>') + run(' 7')] }),
    'a.docx',
  )
  expect(textsOf(headers)).toEqual(['封面', '编号 7'])
})

test('a header that no page shows is not given, until a section shows it', () => {
  const headersOf = (body: string, hidesOthers = true) =>
    textsOf(readWord(makeDocx(body, { headers: ['Lease', 'Draft', 'Annex'], hidesOthers }), 'a.docx').headers)
  const section = (properties: string) => paragraph('x', `<w:sectPr>${properties}</w:sectPr>`)
  const own = '<w:headerReference w:type="default" r:id="header0"/><w:headerReference w:type="first" r:id="header1"/>'
  expect(headersOf(paragraph('x'), false)).toEqual(['Draft', 'Lease', 'Annex'])
  expect(headersOf(section(own) + section(''))).toEqual(['Lease'])
  expect(headersOf(section(own) + section('<w:titlePg/>'))).toEqual(['Lease', 'Draft'])
})

test('a header comes again where a section goes back to it', () => {
  const section = (header: number) =>
    paragraph('x', `<w:sectPr><w:headerReference w:type="default" r:id="header${header}"/></w:sectPr>`)
  const { headers } = readWord(makeDocx([0, 0, 1].map(section).join(''), { headers: ['Ames', 'Bird'] }), 'a.docx')
  expect(textsOf(headers)).toEqual(['Ames', 'Bird', 'Ames'])
})

test.each([
  [10, 'chineseCounting', '十'],
  [21, 'chineseCounting', '二十一'],
  [110, 'chineseCountingThousand', '一百一十'],
  [1005, 'chineseCountingThousand', '一千零五'],
  [12, 'chineseLegalSimplified', '壹拾贰'],
  [49, 'lowerRoman', 'xlix'],
  [28, 'upperLetter', 'BB'],
  [112, 'ordinal', '112th'],
  [21, 'decimalEnclosedCircle', '21'],
  [2_000_000_000, 'upperLetter', '2000000000'],
])('%i as %s is %s', (number, format, text) => {
  expect(formatNumber(number, format)).toBe(text)
})

const SOUND = makeDocx(paragraph('x'), { headers: ['h'] })

function withPart(path: string, content?: string) {
  const { [path]: _, ...others } = unzipSync(SOUND)
  return zipSync(content === undefined ? others : { ...others, [path]: strToU8(content) })
}

function withByteChanged() {
  const bytes = Buffer.from(zipSync(unzipSync(SOUND), { level: 0 }))
  bytes.write('y', bytes.indexOf('>x<') + 1)
  return bytes
}

/** The directory of the file says that its first entry unpacks to 501 MB. */
function swollen() {
  const bytes = Buffer.from(zipSync({ large: randomBytes(600_000), ...unzipSync(SOUND) }))
  bytes.writeUInt32LE(501 * 1024 ** 2, bytes.readUInt32LE(bytes.length - 6) + 24)
  return bytes
}

test.each([
  {
    name: 'with a password',
    bytes: Buffer.concat([Buffer.from('d0cf11e0', 'hex'), Buffer.from('EncryptedPackage', 'utf16le')]),
    reason: '有密码保护',
  },
  { name: 'a renamed PDF', bytes: strToU8('%PDF-1.7'), reason: '的内容与扩展名不符' },
  { name: 'a renamed workbook', bytes: makeXlsx({ name: 'S', rows: [] }), reason: '的内容与扩展名不符' },
  { name: 'cut short', bytes: SOUND.slice(0, -60), reason: '已损坏' },
  { name: 'with one byte changed', bytes: withByteChanged(), reason: '已损坏' },
  { name: 'without its header', bytes: withPart('word/header0.xml'), reason: '已损坏' },
  { name: 'with a header that breaks off', bytes: withPart('word/header0.xml', '<hdr><p><r><t>h'), reason: '已损坏' },
  {
    name: 'with an entity of its own',
    bytes: withPart(
      'word/header0.xml',
      '<!DOCTYPE hdr [<!ENTITY e SYSTEM "file:///etc/hostname">]><hdr><t>&e;</t></hdr>',
    ),
    reason: '已损坏',
  },
  { name: 'that unpacks to too much', bytes: swollen(), reason: '解压后超过 500 MB' },
])('a file $name is refused with its name and the reason', ({ bytes, reason }) => {
  const read = () => readWord(bytes, '合同.docx')
  expect(read).toThrow(Refusal)
  expect(read).toThrow(`“合同.docx”${reason}`)
})
