import { field, makeDocx, numbered, paragraph, run, textBox } from '@tests/fixtures/makeDocx'
import { makePdf } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { PDFName } from 'pdf-lib'
import { expect, test } from 'vitest'
import { Refusal } from '../documents/Refusal'

const TERMS = 'The lessee pays the rent in advance and shall not sublet the rooms.'
const LIST = [TERMS, 'The lessor heats the rooms from October on.', 'The lessee has the windows cleaned twice a year.']

/**
 * A PDF as some printer drivers write it: the glyphs are numbered as they first occur, and nothing says what they are.
 * With a `code`, all of them claim to be that character.
 */
function printed(text: string, { font = 'Latin', code = '' } = {}) {
  const chars = [...new Set(text)]
  const numbers = [...text].map((char) => String.fromCharCode(chars.indexOf(char) + 1)).join('')
  const isBold = font === 'Bold'
  return makePdf({
    pages: [{ lines: isBold ? [TERMS] : [], texts: [{ text: numbers, x: 72, y: 100, bold: isBold }] }],
    edit(document) {
      const { context } = document
      const glyphs = chars.map((char, index) => {
        const height = char === ' ' ? 0 : char.charCodeAt(0) * 6
        return [`g${index}`, context.register(context.stream(`500 0 0 0 400 ${height} d1 0 0 400 ${height} re f`))]
      })
      const codes = `begincmap 1 begincodespacerange <00> <ff> endcodespacerange
        ${chars.length} beginbfchar ${chars.map((_, index) => `<${(index + 1).toString(16).padStart(2, '0')}> <${code}>`).join(' ')} endbfchar endcmap`
      const numbered = context.obj({
        Type: 'Font',
        Subtype: 'Type3',
        FontBBox: [0, 0, 500, 800],
        FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
        CharProcs: Object.fromEntries(glyphs),
        Encoding: { Differences: [1, ...glyphs.map(([name]) => name)] },
        FirstChar: 1,
        LastChar: chars.length,
        Widths: chars.map(() => 500),
        ToUnicode: code ? context.register(context.stream(codes)) : undefined,
      })
      document.getPage(0).node.setFontDictionary(PDFName.of(font), context.register(numbered))
    },
  })
}

const compare = async (left: Promise<Uint8Array>, right: Promise<Uint8Array>) =>
  summarize((await compareOfficeFiles(await left, await right, ['a.pdf', 'b.pdf'])).result)

test.each(['', 'fffd', '0000'])('text without character codes is compared by its looks (code "%s")', async (code) => {
  const [left, right] = ['5,000.00', '9,000.00'].map((amount) => printed(`${TERMS} Rent: ${amount} EUR`, { code }))
  expect(await compare(left, right)).toEqual(['chars_change: □>□'])
  expect(await compare(left, left)).toEqual([])
})

const SMALL_CAPITALS = '<w:smallCaps/>'
const lifted = (text: string, height = 6) => run(text, `<w:position w:val="${height}"/>`)

test.each([
  {
    name: 'small capitals',
    word: paragraph(run('The B') + run('oard of 1998', SMALL_CAPITALS)),
    print: 'The BOARD OF 1998',
    other: 'The BOARD OF 1999',
  },
  {
    name: 'a lifted paragraph',
    word: paragraph(lifted('Rent: 103 EUR')),
    print: 'Rent: 103 EUR',
    other: 'Rent: 102 EUR',
  },
  {
    name: 'lifted words',
    word: paragraph(run('Tenant: ') + lifted('Bird')),
    print: 'Tenant: Bird',
    other: 'Tenant: Bart',
  },
  {
    name: 'a ligature that was copied as one character',
    word: paragraph('Noti\ufb01cation-card'),
    print: 'Notification-card',
    other: 'Notiflcation-card',
  },
])('$name: the print says the same, and another one does not', async ({ word, print, other }) => {
  const compareWith = async (line: string) => {
    const pdf = await makePdf({
      pages: [
        {
          texts: [
            { text: TERMS, x: 72, y: 100 },
            { text: line, x: 72, y: 140 },
          ],
        },
      ],
    })
    return (await compareOfficeFiles(makeDocx(paragraph(TERMS) + word), pdf, ['a.docx', 'b.pdf'])).marks
  }
  expect(await compareWith(print)).toEqual([])
  expect(await compareWith(other)).toHaveLength(1)
})

test('a print shows that a text is raised only beside other text', async () => {
  const raised = (text: string) => run(text, '<w:vertAlign w:val="superscript"/>')
  const word = paragraph(`${run('Area: 10 m')}${raised('2')}<w:r><w:br/></w:r>${raised('(signature)')}`)
  const texts = ['Area: 10 m2', '(signature)'].map((text, at) => ({ text, x: 72, y: 100 + 14 * at }))
  const { marks } = await compareOfficeFiles(makeDocx(word), await makePdf({ pages: [{ texts }] }), ['a.docx', 'b.pdf'])
  expect(marks).toEqual([['chars_change', '2', '']])
})

test.each([
  {
    name: 'another letter in small capitals',
    pair: ['Board', 'board'].map((text) => run(text, SMALL_CAPITALS)),
    found: ['letter_case', 'Board', 'board'],
  },
  {
    name: 'an exponent in a lifted paragraph',
    pair: [12, 6].map((height) => lifted('Area: 10') + lifted('3', height)),
    found: ['chars_replace', '103', '103'],
  },
])('between two Word documents $name counts', async ({ pair, found }) => {
  const [left, right] = pair.map((content) => makeDocx(paragraph(content)))
  expect((await compareOfficeFiles(left, right)).marks).toEqual([found])
})

test('the number of a struck clause is struck, too', async () => {
  const look = '<w:strike/>'
  const clause = numbered(run('租金按月支付', look)).replace('</w:pPr>', `<w:rPr>${look}</w:rPr>$&`)
  const compareWith = async (struckFrom: number) => {
    const texts = [
      { text: TERMS, x: 72, y: 100 },
      { text: '第一条租金按月支付', x: 72, y: 140 },
    ]
    const print = makePdf({ pages: [{ texts, rects: [{ box: [struckFrom, 136, 180, 136.6], color: [0, 0, 0] }] }] })
    return (await compareOfficeFiles(makeDocx(paragraph(TERMS) + clause), await print, ['a.docx', 'b.pdf'])).marks
  }
  expect(await compareWith(72)).toEqual([])
  expect(await compareWith(108)).toEqual([['chapter_numeral', '第一条', '']])
})

test('a document without character codes is refused beside one that has them, but not for one odd sign', async () => {
  const readable = makePdf({ pages: [TERMS] })
  await expect(compare(readable, printed(TERMS))).rejects.toEqual(
    new Refusal('“b.pdf”的文字没有字符编码，本地服务不能识别'),
  )
  expect(await compare(readable, printed('*', { font: 'Bold' }))).toHaveLength(1)
})

test('a Word document differs from its print by no header, that of the first page included, and by no bullet', async () => {
  const word = makeDocx(LIST.map((item) => paragraph(`• ${item}`)).join('') + paragraph('The lease ends in May.'), {
    headers: ['Harbour Street 14', 'Lease, first copy'],
  })
  const print = (header: string) => {
    const page = (title: string, ...lines: string[]) => ({
      texts: [{ text: title, x: 72, y: 45 }, ...lines.map((text, index) => ({ text, x: 72, y: 120 + 40 * index }))],
    })
    return makePdf({ pages: [page('Lease, first copy', ...LIST), page(header, 'The lease ends in May.')] })
  }
  const compareWith = async (header: string) =>
    summarize((await compareOfficeFiles(word, await print(header), ['a.docx', 'b.pdf'])).result)
  expect(await compareWith('Harbour Street 14')).toEqual([])
  expect(await compareWith('Harbour Street 41')).toEqual([
    'para_insert: >Harbour Street 41',
    'page_header_delete: Harbour Street 14>',
  ])
})

test('bullets that a Word document lacks are differences, since it tells all that it has', async () => {
  const word = makeDocx(LIST.map((item) => paragraph(item)).join(''))
  const print = await makePdf({
    pages: [{ texts: LIST.map((text, at) => ({ text: `• ${text}`, x: 72, y: 100 + 40 * at })) }],
  })
  const { result } = await compareOfficeFiles(word, print, ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(LIST.map(() => 'chars_insert: >•'))
})

test('the dots in the printed contents are no difference, but another page is', async () => {
  const styles = '<w:style w:type="paragraph" w:styleId="TOC1"><w:name w:val="toc 1"/></w:style>'
  const entry = (title: string, page: number) =>
    paragraph(`${run(title)}<w:r><w:tab/></w:r>${run(`${page}`)}`, '<w:pStyle w:val="TOC1"/>')
  const text = ['Rent', TERMS, 'Term', TERMS]
  const word = makeDocx(entry('Rent', 1) + entry('Term', 2) + text.map((each) => paragraph(each)).join(''), { styles })
  const texts = ['Rent.............1', 'Term.............1', ...text].map((text, index) => ({
    text,
    x: 72,
    y: 100 + 40 * index,
  }))
  const print = await makePdf({ pages: [{ texts }] })
  expect(summarize((await compareOfficeFiles(word, print, ['a.docx', 'b.pdf'])).result)).toEqual([
    'document_catalog_page: 2>1',
  ])
})

test('the dots and lines that a tab draws are no difference in the print, but a missing line is', async () => {
  const tabbed = (leader: string, text: string, more: string) =>
    paragraph(
      `${run(text)}<w:r><w:tab/></w:r>${run(more)}`,
      `<w:tabs><w:tab w:val="left" w:leader="${leader}" w:pos="6000"/></w:tabs>`,
    )
  const word = makeDocx(tabbed('dot', 'Soup', '2') + tabbed('underscore', 'Tenant: ', '') + paragraph(TERMS))
  const compareWith = async (...lines: string[]) => {
    const texts = [...lines, TERMS].map((text, index) => ({ text, x: 72, y: 100 + 40 * index }))
    return summarize(
      (await compareOfficeFiles(word, await makePdf({ pages: [{ texts }] }), ['a.docx', 'b.pdf'])).result,
    )
  }
  expect(await compareWith('Soup..............2', 'Tenant: ______________')).toEqual([])
  expect(await compareWith('Soup..............2', 'Tenant:')).toEqual(['chars_delete: ________>'])
})

test.each([
  { footer: field('PAGE', '1'), printed: '1' },
  { footer: run('-') + field('PAGE', '1') + run('-'), printed: '-1-' },
  { footer: run('Lease ') + field('PAGE', '1') + run('/') + field('NUMPAGES', '1'), printed: 'Lease 1/1' },
])('the page number "$printed" in the print of a single page is no difference', async ({ footer, printed }) => {
  const word = makeDocx(paragraph(TERMS), { footers: [footer] })
  const place = (text: string, y: number) => ({ text, x: 72, y })
  const print = (rent: string) =>
    makePdf({ pages: [{ texts: [place(TERMS, 120), place(rent, 140), place(printed, 800)] }] })
  const compareWith = async (rent: string) =>
    summarize((await compareOfficeFiles(word, await print(rent), ['a.docx', 'b.pdf'])).result)
  expect(await compareWith('')).toEqual([])
  expect(await compareWith('1')).toHaveLength(1)
})

const box = (text: string, relative: string) =>
  textBox(text).replaceAll('style="', `style="position:absolute;mso-position-vertical-relative:${relative};`)

/** A text box of 30 points, so far from the top of its page. */
const drawnBox = (text: string, top: number) => {
  const place = `<w:positionV relativeFrom="page"><w:posOffset>${top * 12_700}</w:posOffset></w:positionV>`
  const shape = `<w:wsp><w:txbxContent>${paragraph(text)}</w:txbxContent></w:wsp>`
  return `<w:r><w:drawing><w:anchor>${place}<w:extent cx="2540000" cy="381000"/>${shape}</w:anchor></w:drawing></w:r>`
}

test.each<{ name: string; boxes: string[]; tiedTo?: number; lines: string[]; found: string[] }>([
  { name: 'keeps its place on the page', boxes: [box('Signed by Ames', 'page')], lines: ['Signed by Ames'], found: [] },
  {
    name: 'has another text',
    boxes: [box('Signed by Ames', 'page')],
    lines: ['Signed by Cole'],
    found: ['para_delete: Signed by Ames>', 'para_insert: >Signed by Cole'],
  },
  {
    name: 'goes wherever the text above it goes',
    boxes: [box('Signed by Ames', 'text')],
    lines: ['Signed by Ames'],
    found: ['para_delete: Signed by Ames>', 'para_insert: >Signed by Ames'],
  },
  {
    name: 'has changed places with another one',
    boxes: [box('Signed by Ames', 'page'), box('Signed by Cole', 'page')],
    lines: ['Signed by Cole', 'Signed by Ames'],
    found: ['para_delete: Signed by Cole>', 'para_insert: >Signed by Cole'],
  },
  { name: 'stands where its file says', boxes: [drawnBox('Paid in full', 200)], lines: ['Paid in full'], found: [] },
  ...[0, 2].map((tiedTo) => ({
    name: `has gone down its page, tied to paragraph ${tiedTo}`,
    boxes: [drawnBox('Paid in full', 110)],
    tiedTo,
    lines: ['Paid in full'],
    found: ['para_delete: Paid in full>', 'para_insert: >Paid in full'],
  })),
  {
    name: 'has gone to the next page',
    boxes: [box('Paid in full', 'page')],
    lines: ['\f', 'Paid in full'],
    found: ['para_delete: Paid in full>', 'para_insert: >Paid in full'],
  },
])('a text box that is printed behind other paragraphs $name', async ({ boxes, tiedTo = 0, lines, found }) => {
  const word = makeDocx(
    LIST.map((text, index) => paragraph(run(text) + (index === tiedTo ? boxes.join('') : ''))).join(''),
  )
  const pages = [...LIST, ...lines].join('\n').split('\n\f\n')
  const textsOf = (page: string) => page.split('\n').map((text, index) => ({ text, x: 72, y: 100 + 40 * index }))
  const print = await makePdf({ pages: pages.map((page) => ({ texts: textsOf(page) })) })
  expect(summarize((await compareOfficeFiles(word, print, ['a.docx', 'b.pdf'])).result)).toEqual(found)
})
