import { expect, test } from 'vitest'
import type { HtmlDiffNode, Side } from '@/session/protocol/DiffRecord'
import { formatDiffNode, type MarkedDiff } from './formatDiffNode'
import { getElementsByTokenAttribute } from './tokenAttributes'

type Ranges = NonNullable<HtmlDiffNode['highlights']>

/** In these cases `n` stands for the node attribute, and the attributes of marks go without their prefix. */
function marked(html: string, side: Side, ...diffs: Partial<MarkedDiff>[]) {
  const content = document.createElement('div')
  content.innerHTML = html.replaceAll(' n=', ' data-zqdid=')
  for (const diff of diffs) {
    const whole = { id: 2, type: 'chars_change', [side]: [{ node_id: 'a' }], ...diff }
    formatDiffNode(content, { side, isExcel: html.includes('sheetname') }, whole)
  }
  return { content, html: content.innerHTML.replace(/ data-zqdid="\w+"|data-diff-|data-table-|"/g, '') }
}

const ranges = (...highlights: Ranges) => ({ left: [{ node_id: 'a', highlights }] })

test.each<[string, string, Ranges, string]>([
  [
    'two ranges',
    'abcdefghij',
    [
      [2, 4],
      [6, 9],
    ],
    'ab[cd]ef[ghi]j',
  ],
  ['from the start to beyond the end', 'abc', [[0, 9]], '[abc]'],
  ['beyond the end', 'abc', [[5, 9]], 'abc{}'],
  ['no width', 'abc', [[1, 1]], 'a{}bc'],
  ['backwards', 'abc', [[2, 1]], 'a[b]c'],
  ['blanks', 'a  b', [[1, 3]], 'a{  }b'],
  ['line feeds are not counted', '\na\nbc', [[1, 2]], 'a[b]c'],
  ['text that looks like markup', '&lt;b&gt;x', [[0, 3]], '[&lt;b&gt;]x'],
  ['formatting and pictures stay', 'ab<b>cd</b><img><br>ef', [[1, 3]], 'a[b]<b>[c]d</b><img><br>ef'],
])('changed text: %s', (_, text, highlights, expected) => {
  const { html } = marked(`<p n=a>${text}</p>`, 'left', ranges(...highlights))
  const short = html
    .replace(/<span id=2>(.*?)<\/span>/g, '[$1]')
    .replace(/<span id=2 type=no-text-diff>(.*?)<\/span>/g, '{$1}')
  expect(short).toBe(`<p block=2 line-anchor=2>${expected}</p>`)
})

test('two differences of one paragraph are both marked', () => {
  expect(marked('<p n=a>abcd</p>', 'left', ranges([0, 1]), { id: 12, ...ranges([2, 3]) }).html).toBe(
    '<p block=2 12 line-anchor=2 12><span id=2>a</span>b<span id=12>c</span>d</p>',
  )
})

test('the places of rows that followed one another keep their order', () => {
  const deleted = (id: number) => ({ id, type: 'line_delete', right: [{ node_id: 'a', after: true }] })
  const { content } = marked('<table><tr n=a><td>x<tr n=b><td>y</table>', 'right', deleted(2), deleted(3), deleted(4))
  expect(Array.from(content.querySelectorAll('tr'), ({ dataset }) => dataset.diffId ?? dataset.zqdid)).toEqual([
    'a',
    '2',
    '3',
    '4',
    'b',
  ])
})

test('an equal difference joins the marks that are there, and 12 is not 2', () => {
  const first = { id: 12, type: 'equal', ...ranges([0, 1]) }
  expect(getElementsByTokenAttribute(marked('<p n=a>ab</p>', 'left', first).content, 'data-diff-id', 2)).toEqual([])
  expect(marked('<p n=a>ab</p>', 'left', first, { type: 'equal', ...ranges([1, 2]) }).html).toContain(
    '<span id=12 2>a</span>b',
  )
})

const CELLS = '<table><tr><td n=a></td><td><p n=b></p><p n=c></p></td><td n=d></td></tr></table>'

test.each<[Side, string, string, string]>([
  ['left', 'paragraphs', '<p n=a></p><p n=b></p>', 'a'],
  ['left', "one cell's paragraphs", CELLS.replace('n=a', '').replace('n=d', ''), 'b'],
  ['left', 'cells in a row', CELLS, 'd'],
  ['left', 'cells in a row, the last with several paragraphs', CELLS.replace('n=d', ''), 'b'],
  ['right', 'cells in a row', CELLS, 'a'],
])('on the %s, the line to several %s ends at the one that a reader looks for', (side, _, html, id) => {
  const nodes = ['lost', 'a', 'b', 'c', 'd', 'lost'].map((node_id) => ({ node_id }))
  const { content } = marked(html, side, { [side]: nodes })
  expect(getElementsByTokenAttribute(content, 'data-diff-line-anchor', 2).map(({ dataset }) => dataset.zqdid)).toEqual([
    id,
  ])
})

const NO_TEXT = '<span id=2 type=no-text-diff></span>'
const PLACEHOLDER = '<span id=2 type=no-diff-paragraph line-anchor=2></span>'
const nodeAfter = [{ node_id: 'a', after: true }]

test.each<[string, string, Side, Partial<MarkedDiff>, string]>([
  ['no ranges, in a block', '<p n=a>x</p>', 'left', {}, `>${NO_TEXT}x</p>`],
  [
    'no ranges, after a span',
    '<p><span n=a>x</span></p>',
    'left',
    { left: nodeAfter },
    `<p block=2 line-anchor=2><span>x</span>${NO_TEXT}`,
  ],
  ['an inserted paragraph', '<p n=a>x</p>', 'right', { type: 'para_insert' }, '<p id=2 line-anchor=2>x</p>'],
  ['its place on the left', '<p n=a>x</p>', 'left', { type: 'para_insert' }, `${PLACEHOLDER}<p>`],
  ['a place after the node', '<p n=a>x</p>', 'right', { type: 'para_delete', after: true }, `</p>${PLACEHOLDER}`],
  [
    'a place in a cell',
    '<table><td n=a>x</table>',
    'left',
    { type: 'cells_insert', after: true },
    `x${PLACEHOLDER}</td>`,
  ],
  [
    'a table goes by the difference',
    '<table n=a></table>',
    'left',
    { type: 'table_insert', left: nodeAfter },
    'no-diff-table line-anchor=2></span><table>',
  ],
  [
    'a row goes by the node and keeps the columns',
    '<table data-zqd-sheetname=S><tr n=a style=color:red><td colspan=2>x<td style=width:5px>y</table>',
    'right',
    { type: 'line_delete', right: nodeAfter },
    '</tr><tr style=color:red id=2 type=no-diff-tr sheet=S line-anchor=2><td colspan=2></td><td style=width:5px></td></tr>',
  ],
  ['a type of no kind', '<p n=a>x</p>', 'left', { type: 'format_check' }, '<p>x</p>'],
])('%s', (_, html, side, diff, expected) => {
  expect(marked(html, side, diff).html).toContain(expected)
})
