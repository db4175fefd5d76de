import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { groupBy, range } from 'lodash-es'
import { expect, test } from 'vitest'
import { addRow, type Passage, type Table, tokensOf } from '../../documents/Passage'
import { spanTokens } from '../../documents/Span'
import { type Token, textOf } from '../../documents/Token'
import { renderWord } from '../../office/renderDocument'
import { readWord as readWordFile } from '../../office/word/readWord'
import { comparePassages } from '../comparePassages'
import { comparePlaces } from './comparePlaces'
import { findSharedCells, type Match } from './findSharedCells'
import { joinCutCells } from './joinCutCells'
import { placeWords } from './placeWords'

/** In points. */
const [EM, LETTER, LINE] = [10, 5, 14]

/**
 * A page as it is drawn here: two spaces part cells. It is read line by line, or one column after the other; `isWritten`
 * where it tells that it was written so, too.
 */
function read(drawn: string, order: 'across' | 'down', isWritten = false): Passage[] {
  const cells = drawn.split('\n').flatMap((row, at) =>
    [...row.matchAll(/\S+(?: \S+)*/g)].map(({ 0: text, index }) => {
      const top = at * LINE
      const box = (from: number, length: number) =>
        [(index + from) * LETTER, top, (index + from + length) * LETTER, top + EM] as LayoutLine['box']
      const chars = [...text].map((char, at) => ({
        text: char,
        box: box(at, 1),
        fontSize: EM,
        direction: 0 as const,
        source: at,
      }))
      const line: LayoutLine = { box: box(0, text.length), direction: 0, fontSize: EM, chars }
      const tokens = [...text.matchAll(/\S+/g)].map(
        ({ 0: word, index: from }): Token => ({
          text: word,
          spaceBefore: from > 0,
          chars: [{ page: 0, line, text: word, box: box(from, word.length) }],
        }),
      )
      return { tokens, column: index, row: at }
    }),
  )
  const texts = Object.values(groupBy(cells, order === 'across' ? 'row' : 'column'))
  for (const [turn, { tokens }] of texts.flat().entries()) {
    if (isWritten) for (const { chars } of tokens) chars[0].turn = turn
  }
  return texts.map((own) => ({ kind: 'paragraph', numbering: 0, tokens: own.flatMap(({ tokens }) => tokens) }))
}

/** The same texts in a Word document, which states no places. */
const readWord = (drawn: string): Passage[] =>
  read(drawn, 'across').map((passage, id) => ({
    ...passage,
    tokens: passage.tokens.map((token) => ({ ...token, chars: [], node: { id, from: 0, to: 1 } })),
  }))

/** The same page read as a table whose cells are parted by bars, which are drawn in a grid. */
function readTable(drawn: string, isGrid = false): Passage[] {
  const table: Table = { rows: [], isGrid }
  const rows = drawn.split('\n')
  return read(drawn.replaceAll('|', ' '), 'across', true).map(({ tokens }, at) => {
    const columnOf = ({ chars: [{ box }] }: Token) => rows[at].slice(0, box[0] / LETTER).split('|').length - 1
    const columns = range(rows[at].split('|').length)
    return addRow(
      table,
      columns.map((column) => ({ tokens: tokens.filter((token) => columnOf(token) === column) })),
    )
  })
}

/** One row whose cells have the texts of several. */
function joinRows(...rows: Passage[]): Passage {
  const columns = range(rows[0].cells?.length ?? 0)
  return addRow(
    rows[0].table ?? { rows: [] },
    columns.map((column) => ({ tokens: rows.flatMap((row) => row.cells?.[column].tokens ?? []) })),
  )
}

/** What is listed once places have been compared, as "old>new". */
function listChanges(left: Passage[], right: Passage[]): string[] {
  const edits = comparePlaces(comparePassages(left, right, {})).flatMap(({ changes }) =>
    changes.flatMap((change) => change.edits),
  )
  return edits.map((edit) => `${textOf(spanTokens(edit.left))}>${textOf(spanTokens(edit.right))}`).sort()
}

const LEDGER = `
Text      Debit    Credit
Rent      900.00
Sale               250.00
Water      40.00
Interest             3.10
Power      61.00`
/** Wider, and with its heads at the left of the amounts. */
const WIDER = `
Text              Debit              Credit
Rent                    900.00
Sale                                       250.00
Water                    40.00
Interest                                     3.10
Power                    61.00`

test.each<{
  name: string
  left: string
  right: string
  orders?: ['across' | 'down', 'across' | 'down']
  isWritten?: boolean
  /** Of the right page: two texts that were dragged to each other's place, and so keep their turns. */
  dragged?: [string, string]
  /** Of the right page: a text, and the one before which it was written. */
  writtenBefore?: [string, string]
  found: string[]
}>([
  {
    name: 'an amount moves to the other column',
    left: LEDGER,
    right: LEDGER.replace('Water      40.00', 'Water               40.00'),
    found: ['40.00>', '>40.00'],
  },
  {
    name: 'an amount leaves the only column of amounts, for an empty one without a head, in another design',
    left: 'Rent      900.00\nSale      250.00\nWater      40.00\nPower      61.00',
    right:
      'Rent                900.00\nSale                250.00\nWater                            40.00\nPower                61.00',
    found: ['40.00>', '>40.00'],
  },
  {
    name: 'the only amount of a table moves below another head',
    left: 'Text      Debit       Credit\nRent        900.00',
    right: 'Text              Debit               Credit\nRent                                    900.00',
    found: ['900.00>', '>900.00'],
  },
  {
    name: 'the entries of two rows become one',
    left: 'Pump  1200\n      50\nFan   9',
    right: 'Pump  120050\n\nFan   9',
    isWritten: true,
    found: ['1200>120050', '50>'],
  },
  { name: 'the same table in another design', left: LEDGER, right: WIDER, found: [] },
  { name: 'the same table, read in two ways', left: LEDGER, right: WIDER, orders: ['across', 'down'], found: [] },
  {
    name: 'an amount moves in a table that is read in two ways',
    left: LEDGER,
    right: WIDER.replace('Water                    40.00', 'Water                                       40.00'),
    orders: ['across', 'down'],
    found: ['40.00>', '>40.00'],
  },
  {
    name: 'all amounts change sides where no head names these',
    left: 'Rent      900.00\nSale               250.00\nWater      40.00',
    right: 'Rent               900.00\nSale      250.00\nWater               40.00',
    found: ['250.00>', '>250.00'],
  },
  {
    name: 'all fees move from below one of two heads to below the other one',
    left: 'Fund        Class A\n       Entry         Exit\nBonds        1.50 %\nStock        0.90 %\nMixed        1.20 %',
    right:
      'Fund        Class A\n       Entry         Exit\nBonds                1.50 %\nStock                0.90 %\nMixed                1.20 %',
    found: ['1.50 %>', '0.90 %>', '1.20 %>', '>1.50 %', '>0.90 %', '>1.20 %'],
  },
  {
    name: 'an amount moves in a row of which a word changes too',
    left: LEDGER,
    right: LEDGER.replace('Water      40.00', 'Gas                 40.00'),
    found: ['Water>Gas', '40.00>', '>40.00'],
  },
  {
    name: 'a word changes in a text that stands beside nothing, above a table that is read in two ways',
    left: `They agree that both sign here${LEDGER}`,
    right: `They agree that all sign here${WIDER}`,
    orders: ['across', 'down'],
    found: ['both>all'],
  },
  {
    name: 'the only entry beside a list moves to the next row',
    left: 'First\nSecond   Ann Ames\nThird\nFourth',
    right: 'First\nSecond\nThird    Ann Ames\nFourth',
    found: ['Ann Ames>', '>Ann Ames'],
  },
  {
    name: 'the digits of an account stand in boxes, above other columns',
    left: 'Account  8  9  3  7  0  4  4\nBank     Ames     Currency  EUR',
    right: 'Account     8  9  3  7  0  4  4\nBank     Ames   Currency    EUR',
    found: [],
  },
  {
    name: 'a signature stands at another person',
    left: 'Tenant    Ann Ames\nLandlord\nWitness   Ben Bird',
    right: 'Tenant\nLandlord  Ann Ames\nWitness   Ben Bird',
    found: ['Ann Ames>', '>Ann Ames'],
  },
  {
    name: 'an entry that stands alone in its row changes sides',
    left: 'Included  Not included\nHeating   Lift\nRoof',
    right: 'Included  Not included\nHeating   Lift\n          Roof',
    found: ['Roof>', '>Roof'],
  },
  {
    name: 'a group begins a row earlier, though its name, in the middle of a merged cell, stands beside the same row',
    left: 'Roof     900  Owner\nWater     40\nHeating   55  Tenant\nPower     61',
    right: 'Roof     900  Owner\nWater     40\nHeating   55  Tenant\nPower     61',
    isWritten: true,
    writtenBefore: ['Tenant', 'Heating'],
    found: ['Tenant>', '>Tenant'],
  },
  {
    name: 'two amounts were dragged to each other’s place, in another design',
    left: 'No  Interest  Principal  Rest\n13  674       2130       115\n14  662       2142       113\n15  649       2155       111',
    right:
      'No    Interest    Principal    Rest\n13      674          662        115\n14      2130        2142        113\n15      649         2155        111',
    isWritten: true,
    dragged: ['2130', '662'],
    found: ['2130>662', '662>2130'],
  },
  {
    name: 'an amount moves where a line of text below each item leaves no column to tell from',
    left: 'Item     Once   Monthly\nSet-up   500.00\nWe install it on your server in two days\nHosting  45.00\nIt is watched and kept day and night',
    right:
      'Item     Once   Monthly\nSet-up   500.00\nWe install it on your server in two days\nHosting         45.00\nIt is watched and kept day and night',
    found: ['45.00>', '>45.00'],
  },
  {
    name: 'a longer name pushes the amount behind it',
    left: 'Rent     900.00\nPaid by Ames 40.00\nGas      30.00',
    right: 'Rent     900.00\nPaid by Merton 40.00\nGas      30.00',
    found: ['Ames>Merton'],
  },
  {
    name: 'columns of text are broken elsewhere',
    left: 'Heating  Lift\nRoof     Garden\nWater',
    right: 'Heating  Water\nRoof     Lift\n         Garden',
    orders: ['down', 'down'],
    isWritten: true,
    found: [],
  },
])('$name', ({ left, right, orders = ['across', 'across'], isWritten, dragged, writtenBefore, found }) => {
  const [first, second] = [read(left, orders[0], isWritten), read(right, orders[1], isWritten)]
  const find = (text: string) => tokensOf(second).find((token) => token.text === text)
  const [one, other] = (dragged ?? []).map((text) => find(text)?.chars[0])
  if (one && other) [one.turn, other.turn] = [other.turn, one.turn]
  const [late, next] = (writtenBefore ?? []).map(find)
  if (late && next) late.chars[0].turn = (next.chars[0].turn ?? 0) - 0.5
  expect(listChanges(first, second)).toEqual(found.sort())
})

test.each<{ name: string; left: string; right: string; isGrid?: boolean; found: string[] }>([
  {
    name: 'a word goes over a drawn line to the next cell',
    left: 'The tenant does not  | pays',
    right: 'The tenant does      | not pays',
    isGrid: true,
    found: ['not>', '>not'],
  },
  {
    name: 'an entry goes to the other side of a balance sheet with its amount',
    left: 'Cash    | 90.00 | Loans   | 70.00\nClaims  | 15.00 |         |\nStock   | 20.00 | Taxes   | 10.00',
    right: 'Cash    | 90.00 | Loans   | 70.00\n        |       | Claims  | 15.00\nStock   | 20.00 | Taxes   | 10.00',
    found: ['Claims>', '15.00>', '>Claims', '>15.00'],
  },
  {
    name: 'two decisions change places, with short labels between them, and a word is new elsewhere',
    left: '1 Power  | A report is written every month\n2 Price  | Insurance covers up to five million\n3 Noise  |\n4 Keys   | The lift may carry eight persons',
    right:
      '1 Power  | A report is not written every month\n2 Price  | The lift may carry eight persons\n3 Noise  |\n4 Keys   | Insurance covers up to five million',
    found: [
      '>not',
      'Insurance covers up to five million>The lift may carry eight persons',
      'The lift may carry eight persons>Insurance covers up to five million',
    ],
  },
  {
    name: 'a row loses its price, which a new row has',
    left: 'Fan DN80   | pc | 250\nHose       | pc | 40',
    right: 'Fan DN80   | pc |\nFan DN100  | pc | 250\nHose       | pc | 40',
    found: ['250>', '>Fan DN100 pc 250'],
  },
  {
    name: 'each row is parted at another word',
    left: 'Glass   not | included\nTheft   not | included\nFlood   not | included',
    right: 'Glass | not   included\nTheft | not   included\nFlood | not   included',
    found: [],
  },
])('$name, in a table', ({ left, right, isGrid, found }) => {
  expect(listChanges(readTable(left, isGrid), readTable(right, isGrid))).toEqual(found.sort())
})

test('a sentence that a new list parts from its paragraph is told where it stood and where it stands', () => {
  const [price, costs] = ['The seller sells all goods of the list at the price', 'The buyer bears the transport']
  const left = read(`${price} offered. ${costs}`, 'across', true)
  const right = read(`${price} below:\nPump    900\nHose    40\n${costs}`, 'across', true)
  const found = ['>Hose40', '>Pump900', `>${costs}`, `offered. ${costs}>below:`]
  expect(listChanges(left, right)).toEqual(found)
})

test('an amount in words that fills two lines moves below another head', () => {
  const table = (...sum: string[]) => {
    const [head, row, ...lines] = readTable(
      ['Item | Type  | Unit  | Price', 'Pump | A3    | set   | 50.00', ...sum].join('\n'),
    )
    return [head, row, joinRows(...lines)]
  }
  const [left, right] = [
    table('Sum  | Ninety-one euros |  |', '     | and ten cents    |  |'),
    table('Sum  |       | Ninety-one euros |', '     |       | and ten cents    |'),
  ]
  const text = 'Ninety-one euros and ten cents'
  expect(listChanges(left, right)).toEqual([`>${text}`, `${text}>`])
})

test('what stands below a column is not its head: that may be set further left, above a longer text', () => {
  const list = ['Water that comes in', 'War', 'Wear', 'Rust', 'Mould', 'Theft by a lodger'].map(
    (text) => `-   | ${text}`,
  )
  const policy = (...cover: string[]) => readTable([...cover, 'Not covered', ...list].join('\n'))
  const wide = policy('Cover              |         Basic', 'Burglary           |         No')
  const narrow = policy('Cover              | Basic', 'Burglary           | No')
  expect(listChanges(wide, narrow)).toEqual([])
})

test('where a page cuts a row, the rest of a clause is no entry of its own', () => {
  const german = [
    'Der Lieferant antwortet auf jede Anzeige an einem Tag',
    'und schickt in zwei Tagen einen',
    'Techniker zur',
    'Baustelle.',
  ]
  const rowsOf = (...english: string[]) =>
    readTable(german.map((line, at) => `${english[at].padEnd(50)}|${line}`).join('\n'))
  const first = [
    'The supplier answers within a day of each notice',
    'and sends an engineer to the site within two days',
  ]
  const cut = rowsOf(...first, 'of it.', '')
  for (const { chars } of cut.slice(2).flatMap(({ tokens }) => tokens)) chars[0].page = 1
  const whole = rowsOf(
    'The supplier answers within a day of each',
    'notice and sends an engineer to the site',
    'within two days',
    'of it.',
  )
  const parts = [joinRows(...cut.slice(0, 2)), joinRows(...cut.slice(2))]
  expect(listChanges([joinRows(...whole)], parts)).toEqual([])
})

test('what a page cuts may be several rows that were read as one: an amount may still go to the next of them', () => {
  const readFees = (...fees: string[]) => {
    const rows = readTable(['Yard', 'Stairs', 'Lift', 'Snow'].map((work, at) => `${work} | ${fees[at]}`).join('\n'))
    for (const { chars } of rows[3].tokens) chars[0].page = 1
    return { row: joinRows(...rows), written: tokensOf(rows) }
  }
  const [left, right] = [readFees('4.00', '3.00', '', '7.00'), readFees('4.00', '', '3.00', '7.00')]
  const pair = { left: [left.row], right: [right.row] }
  const joined = joinCutCells({ left: left.written, right: right.written }, [pair])
  expect(textOf(joined.left)).not.toBe(textOf(joined.right))
})

test.each([
  { name: 'of two equal words, either may be taken for the other', to: 'from time to time', isInOrder: true },
  { name: 'two other words have changed places', from: 'from day to night', to: 'from night to day', isInOrder: false },
])('$name', ({ from = 'from time to time', to, isInOrder }) => {
  const [left, right] = [from, to].map((text) => placeWords(read(text, 'across')))
  const crossed = [0, 3, 2, 1].map((place, index): Match => [left[index].token, right[place].token])
  expect(findSharedCells({ left, right }, crossed)).toMatchObject([{ isInOrder }])
})

test('the last entry below one head becomes the first one below the next', () => {
  const page = (...lines: string[]) => {
    const lists = read(['', ...lines].join('\n'), 'down')
    const passages = [...read('Covered  Not covered', 'across'), ...lists]
    for (const [turn, { chars }] of tokensOf(passages).entries()) chars[0].turn = turn
    return passages
  }
  const [left, right] = [page('Fire     War', 'Storm', 'Flood'), page('Fire     Flood', 'Storm    War')]
  expect(listChanges(left, right)).toEqual(['>Flood', 'Flood>'])
})

test('two rows of a Word document are the same where a page was read as having one', () => {
  const drawn =
    'Licensor  Ames\nLicensee  Bird Filtration Equipment Company Limited of Delft\nGrant     The licence is not exclusive'
  const [word, [first, second, ...others]] = [readWord(drawn), read(drawn, 'across', true)]
  const [[name, ...text], [nextName, ...nextText]] = [first.tokens, second.tokens]
  const page = [{ ...first, tokens: [name, nextName, ...text, ...nextText] }, ...others]
  const compared = comparePassages(word, page, {})
  expect(compared.flatMap(({ changes }) => changes)).not.toEqual([])
  expect(comparePlaces(compared).flatMap(({ changes }) => changes)).toEqual([])
})

test('a paragraph of a Word document has moved also where nothing tells in which order the page was written', () => {
  const [one, other] = ['The tenant keeps the stairs clean each week', 'The owner insures the building against fire']
  const text = (...paragraphs: string[]) => `${paragraphs.join('\n')}\nLift    Owner\nGarden  Tenant`
  const [word, page] = [readWord(text(one, other)), read(text(other, one), 'across')]
  expect(comparePlaces(comparePassages(word, page, {})).flatMap(({ changes }) => changes)).toHaveLength(2)
})

test('a row that was read as a part of the one above has lost nothing, though a tick is new in it', () => {
  const [smoke, dive, fly] = readTable('Do you smoke  | no\nDo you dive   |\nDo you fly    | no')
  const ticked = readTable('Do you smoke  | no\nDo you dive   | yes\nDo you fly    | no')
  expect(listChanges([joinRows(smoke, dive), fly], ticked)).toEqual(['>Do you dive yes'])
})

test('a heading that two Word documents state has kept its words, whatever was written anew around it', () => {
  const document = (...paragraphs: string[]) =>
    renderWord(
      readWordFile(makeDocx(paragraphs.map((text) => paragraph(text)).join('') + table(['Pump', 'Valve'])), 'a.docx'),
    )
  const compare = (first: string[], second: string[]) => listChanges(document(...first).body, document(...second).body)
  const [first, second] = [
    ['List', 'Duty term notice', 'Price', 'Term term fee'],
    ['List', 'Price', 'Duty Duty notice'],
  ]
  expect(compare(first, second)).not.toContain('Price>')
  expect(compare(['List', 'Price', 'Duty'], ['List', 'Duty', 'Price'])).toHaveLength(2)
})

const BILL = `
Walls   | m2 | 15.00 | of clay
Slabs   | m3 | 12.50 | of concrete
Stairs  | m  |       | of oak
Doors   | t  | 20.00 | of pine
Roof    | kg |  9.00 | of slate
Gutter  | l  |  3.00 | of zinc
Tiles   | g  |  4.00 | of glass`.trim()
const MOVED = BILL.replace('m3 | 12.50', 'm3 |      ').replace('m  |      ', 'm  | 12.50')

/**
 * A bill on two pages, as a spreadsheet program writes it: the columns `last` of each page behind its other cells. Lines draw the
 * rows of slabs and stairs as one in the columns `shared`.
 */
function printBill(drawn: string, rowsOnFirstPage: number, last: number[], shared: number[] = []): Passage[] {
  const rows = readTable(drawn).map(({ cells = [] }) => cells)
  for (const [at, cells] of rows.entries()) {
    const page = at < rowsOnFirstPage ? 0 : 1
    for (const [column, cell] of cells.entries()) {
      const turn = 10 * at + column + (last.includes(column) ? 100 : 0)
      for (const { chars } of cell.tokens) Object.assign(chars[0], { page, turn })
      cell.frame = { page, box: [60 * column, LINE * at, 60 * column + 60, LINE * at + LINE] }
    }
  }
  const slabs = drawn.split('\n').findIndex((row) => row.startsWith('Slabs'))
  for (const column of shared) {
    const [upper, lower] = [rows[slabs][column], rows[slabs + 1][column]]
    const box: Box = [60 * column, LINE * slabs, 60 * column + 60, LINE * (slabs + 2)]
    rows[slabs][column] = { tokens: [...upper.tokens, ...lower.tokens], frame: { page: 0, box } }
    rows[slabs + 1][column] = { tokens: [] }
  }
  const table: Table = { rows: [], isGrid: true }
  return rows.filter((cells) => cells.some(({ frame }) => frame)).map((cells) => addRow(table, cells))
}

test.each([
  { name: 'nothing has moved', to: BILL, rows: 5, found: [] },
  { name: 'nothing has moved, though two rows share a cell', to: BILL, rows: 5, shared: [2], found: [] },
  {
    name: 'a row is new above two that share a cell',
    to: `Floors  | ha |  7.00 | of wood\n${BILL}`,
    rows: 6,
    shared: [2],
    found: ['>Floors ha 7.00 of wood'],
  },
  { name: 'a price has moved', to: MOVED, rows: 5, found: ['12.50>', '>12.50'] },
  { name: 'a price has moved in a cell of two rows', to: MOVED, rows: 7, shared: [2], found: ['12.50>', '>12.50'] },
  {
    name: 'a price has moved in two rows drawn as one',
    to: MOVED,
    rows: 7,
    shared: [0, 1, 2, 3],
    found: ['12.50>', '>12.50'],
  },
])(
  'where a row of a bill from a spreadsheet program goes over to another page, $name',
  ({ to, rows, shared, found }) => {
    expect(listChanges(printBill(BILL, 6, [0, 3], shared), printBill(to, rows, [0, 3], shared))).toEqual(found)
  },
)

test('a spreadsheet program and a word processor print the same bill, of which a row goes over to another page', () => {
  const bill = BILL.replace(/m3|m |kg|l /g, '  ')
  expect(listChanges(printBill(bill, 4, []), printBill(bill, 3, [1]))).toEqual([])
})
