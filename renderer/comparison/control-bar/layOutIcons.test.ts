/*
 * Sends made-up differences through the layout of the strip and checks which of them get an icon,
 * where it lands and what it carries. Positions come from simple arithmetic instead of a drawn
 * page, so each expected top can be worked out by hand. The later tests hand the finished icon on
 * to the tooltip, and so cover both steps at once: the fields that a mode fills in and the lines
 * that come of them.
 */
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { getDiffTypeDetail } from '@/store/differenceTypes'
import type { DiffBox, DiffItem, MultiDiffItem } from '@/store/formatDiff'
import type { CompareMode } from '../PdfCompareProps'
import type { StripDiff } from './DiffControlItem'
import { layOutIcons } from './layOutIcons'
import { tooltipLines } from './tooltipLines'

/**
 * `page` counts from 0, while page numbers in icons and tooltips count from 1.
 */
const box = (page: number, top: number): DiffBox => ({ id: 'box', type: '', page, outline: [0, top, 10, top + 10] })

function diff(leftFirstBox: DiffBox | null, more: Partial<DiffItem> = {}): DiffItem {
  const { type = 'chars_change' } = more
  const lists = { leftBoxes: [], rightBoxes: [], leftBlocks: [], rightBlocks: [] }
  // `more` is spread last, so a test can replace any default, the null right box included.
  return { id: 1, type, diffType: getDiffTypeDetail(type), ...lists, leftFirstBox, rightFirstBox: null, ...more }
}

/** Pages are 1000 px high, and only the difference 7 has an element. */
const layOut = (mode: CompareMode, ...diffs: StripDiff[]) =>
  layOutIcons(diffs, {
    mode,
    compareId: '12',
    topOfBox: ({ page, outline }) => page * 1000 + outline[1],
    topOfElement: (id) => (id === 7 ? 500 : undefined),
  })

// The gap is 24 and the first free place 82. Tops 200, 210, 210 thus become 200, 224, 248, while
// 300.5 stays, as the icon placed at 82 only claims the room down to 106.
test.each([
  { name: 'close together: pushed down in order', tops: [200, 210, 210], placed: [200, 224, 248] },
  { name: 'never under the navigator', tops: [76.67, 300.5], placed: [82, 300.5] },
  { name: 'never above an earlier one', tops: [400, 100], placed: [400, 424] },
])('$name', ({ tops, placed }) => {
  expect(layOut('PDF', ...tops.map((top) => diff(box(0, top)))).map(({ top }) => top)).toEqual(placed)
})

test('a right box stands in for a missing left one, and a difference with neither keeps its index free', () => {
  // An array must match in length, too, so an icon for the first difference would fail here. The
  // top is 2 * 1000 + 30.
  expect(layOut('PDF', diff(null), diff(null, { rightFirstBox: box(2, 30) }))).toMatchObject([
    { index: 1, top: 2030, leftPageNumber: '-', rightPageNumber: 3 },
  ])
})

test('by elements: one that is not found goes to the top, unless the left side is a PDF', () => {
  // Without an element or a left box the top is 0, which stacking turns into 82 for the first icon
  // and into 500 + 24 for the third.
  const icons = layOut('HTML', diff(null), diff(null, { id: 7 }), diff(null), diff(box(1, 5)))
  expect(icons.map(({ top }) => top)).toEqual([82, 500, 524, 1005])
})

test('only differences of another comparison are set apart', () => {
  // A missing `cmp_id` counts as this comparison, and the number 12 matches the text '12' because
  // both are compared as text.
  const icons = layOut('PDF', ...[undefined, 12, 13].map((cmp_id) => diff(box(0, 0), { cmp_id })))
  expect(icons.map(({ classList }) => classList)).toEqual([[], [], ['other-compare-result']])
})

const { text } = getDiffTypeDetail('chars_change')
const repeat = { words_count: 40, ratio: 0.875 }

// A difference without a ratio still gets '0.00' in PDF_SIMILARITY, which is enough for the
// abbreviation line. HTML_PDF_SIMILARITY fills in no ratio at all, hence no lines.
test.each<{ mode: CompareMode; more?: Partial<DiffItem>; edition?: string; type: string; lines: string[] }>([
  { mode: 'PDF', type: 'chars_change', lines: [text, '第2页', '第-页'] },
  { mode: 'PDF_ONLY_DIFF', type: 'chars_change', lines: [text, '第2页', '第-页'] },
  { mode: 'HTML', type: 'chars_change', lines: [text] },
  { mode: 'PDF_SIMILARITY', more: repeat, type: 'repeat-check', lines: ['重复字数：40', '重复率：87.50%'] },
  {
    mode: 'PDF_SIMILARITY',
    more: repeat,
    edition: 'RUMIK-VE',
    type: 'repeat-check',
    lines: ['相同字数：40', '相似度：87.50%'],
  },
  { mode: 'PDF_SIMILARITY', more: { type: 'company_abbreviation' }, type: 'company_abbreviation', lines: ['公司简称'] },
  { mode: 'HTML_PDF_SIMILARITY', more: repeat, type: 'repeat-check', lines: [] },
  {
    mode: 'HTML_PDF_SIMILARITY',
    more: { sub_diff_type: 'company_abbreviation' },
    type: 'company_abbreviation',
    lines: [],
  },
])('$mode shows $type and says $lines', ({ mode, more, edition, type, lines }) => {
  if (edition) setBuildSettings({ APP_DIST: edition })
  const [icon] = layOut(mode, diff(box(1, 0), more))
  expect([icon.diffType.type, tooltipLines(icon, mode, null)]).toEqual([type, lines])
})

test('one-to-many: the pages are those of the hovered sub-file, else of the first that has boxes on both sides', () => {
  const part = (page: number) => ({ type: 'chars_change', leftFirstBox: box(0, 0), rightFirstBox: box(page, 0) })
  const entry: MultiDiffItem = {
    id: 1,
    type: 'change',
    diffType: getDiffTypeDetail('change'),
    leftFirstBox: box(0, 300),
    sub1_diffs: { type: 'para_delete', leftFirstBox: box(0, 0) },
    sub2_diffs: part(4),
    sub3_diffs: part(8),
  }
  const [icon] = layOut('PDF_MULTI', entry)
  // Sub-file 1 has no right box and so no entry; its tooltip falls back to sub-file 2, whose page
  // 4 reads as 5. The last line is the right side's page.
  expect([1, 2, 3].map((num) => tooltipLines(icon, 'PDF_MULTI', num).at(-1))).toEqual(['第5页', '第5页', '第9页'])
})
