/*
 * Mounts the two filter panels in a real page and checks what a click, a restored address or new
 * findings do to the button's label, the store's filters and the route's query. Each test starts
 * from a list of type names; show() turns it into records whose id is the index, passes their
 * groups to the panel and returns helpers that read the outcome. The filters live in the shared
 * store, so the expected ids come from running filterDiffResult over the same records. The ZOLTRA
 * tests also cover how the panel and the difference list take turns at writing those filters.
 */
import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { type Component, h, nextTick, shallowReactive, shallowRef } from 'vue'
import { getDiffTypes } from '@/store/formatDiff'
import { store } from '@/store/store'
import { filterDiffResult } from '../DiffResult/filterDiffResult'
import type { FilterPanel } from '../DiffResult/ResultParts'
import { filterByTypes } from '../difference-list/filterByTypes'
import DiffTypeFilterPanel from './DiffTypeFilterPanel.vue'
import ZoltraDiffTypeFilterPanel from './ZoltraDiffTypeFilterPanel.vue'

/**
 * The id is the index in the list, so an expected [0, 2] means the first and third type.
 */
const toRecords = (types: string[]) => types.map((type, id) => ({ id, type }))

async function show(component: Component, types: string[], extra = {}) {
  const records = toRecords(types)
  const props = shallowReactive({ diffTypes: getDiffTypes(records), totalDiff: {}, ...extra })
  const panel = shallowRef<FilterPanel>()
  const changed = vi.fn()
  // The props are spread inside the render function, so each one is read during rendering, and a
  // test that assigns props.diffTypes makes the panel render again.
  const { router } = await mountInPage(() => h(component, { ...props, ref: panel, onDiffFilterChanged: changed }))

  // The button's text changes with the filter, so it is found by either form: a name that contains
  // 差异 and ends in a count, or the bare 筛选.
  const button = page.getByRole('button', { name: /差异.* \d+$|^筛选$/ }).last()
  const menu = page.getByRole('tooltip')
  return {
    props,
    panel,
    changed,
    label: () => button.element().textContent.trim(),
    query: () => router.currentRoute.value.query,
    shown: () => filterDiffResult(records, store.state.pdfDiffResultModule.diffFilters).map(({ id }) => id),
    rows: () =>
      [...document.querySelectorAll('.filter-title, .category-item')].map((row) => row.textContent.replace(/\s+/g, '')),
    /** Opens the menu, unless it is open. */
    async click(name: string | RegExp) {
      if (!button.element().hasAttribute('aria-describedby')) await button.click()
      await menu.getByRole('button', { name, exact: true }).click()
    },
  }
}

/**
 * Six differences, of which "all" counts five: the page header at index 5 has a row of its own but
 * is left out of the sum.
 */
const TYPES = ['para_insert', 'para_delete', 'para_insert', 'cells_change', 'punctuation', 'page_header_change']

test('a click on a count filters, names the filter and writes it into the address', async () => {
  const { rows, click, label, shown, query, changed } = await show(DiffTypeFilterPanel, TYPES)
  expect(rows()).toEqual([
    '所有差异点5',
    '段落差异段落新增2段落删除1全部3',
    '表格差异单元格改动1',
    '页眉页脚差异页眉改动1',
  ])

  await click('段落新增 2')
  expect([label(), shown()]).toEqual(['段落差异 > 段落新增 2', [0, 2]])
  // The route changes some time after the click, so the query is polled, while label and store are
  // read at once.
  await expect.poll(query).toEqual({ resultId: '7', type: 'category', activeTypes: ['para_insert'] })

  // Choosing the entry that is already active emits nothing, so the count of events stays at one.
  await click('段落新增 2')
  expect(changed).toHaveBeenCalledOnce()
  await click('页眉改动 1')
  expect(shown()).toEqual([5])
  await click('5')
  expect([label(), shown()]).toEqual(['所有差异点 5', [0, 1, 2, 3, 4]])
})

test('a change and a replacement, which have one name, are one entry', async () => {
  const { rows, click, shown } = await show(DiffTypeFilterPanel, ['chars_replace', 'para_insert', 'chars_change'])
  // Indexes 0 and 2 have different types but one name, so they form a single entry with count 2,
  // and choosing it must let both types through.
  expect(rows()[1]).toBe('段落差异段落新增1段落文字改动2全部3')
  await click('段落文字改动 2')
  expect(shown()).toEqual([0, 2])
})

// One delete and two inserts are the whole paragraph category, hence its sum entry with 3. Types
// from two categories match no entry, and the label falls back to all 5.
test.each([
  { type: 'category', activeTypes: ['para_delete', 'para_insert'], label: '段落差异 > 全部 3' },
  { type: 'category', activeTypes: ['para_delete', 'cells_change'], label: '所有差异点 5' },
  { type: 'all', activeTypes: [], label: '所有差异点 5' },
])('the address $type $activeTypes gives $label, in silence', async ({ label: expected, ...filter }) => {
  const { panel, label, changed, query } = await show(DiffTypeFilterPanel, TYPES)
  panel.value?.changeActiveDiffType(filter)
  await nextTick()
  // Restoring a filter must neither emit a change nor write the address: the query still holds
  // nothing but the resultId.
  expect([label(), query(), changed.mock.calls]).toEqual([expected, { resultId: '7' }, []])
})

test('one-to-many: a second click shows everything, and new findings lead back to the first entry', async () => {
  const allDiffTypes = ['change', 'faulty_wording']
  const { rows, click, label, props, changed } = await show(
    DiffTypeFilterPanel,
    ['change', 'change', 'faulty_wording'],
    {
      mode: 'multi',
      allDiffTypes,
    },
  )
  // In multi mode the filters are in another store module, so shown(), which reads the pdf module,
  // says nothing here.
  const filters = () => store.state.multiDiffResultModule.diffFilters
  expect(rows()).toEqual(['差异点', '所有差异点3', '文字改动2', '格式和错别字', '全部1', '错别字1'])

  await click('3')
  expect([label(), filters()]).toEqual(['筛选', { category: 'all', types: allDiffTypes }])

  // The same findings in new objects keep the user's choice and emit nothing; the next assignment
  // brings a different set of types, which resets the filter to the first entry and emits a second
  // time.
  props.diffTypes = getDiffTypes(toRecords(['change', 'change', 'faulty_wording']))
  await nextTick()
  expect(changed).toHaveBeenCalledOnce()
  props.diffTypes = getDiffTypes(toRecords(['change', 'faulty_wording', 'date_check']))
  await nextTick()
  expect([changed.mock.calls.length, filters()]).toEqual([2, { category: 'diff', types: ['change'] }])
})

/**
 * Indexes 1 and 3 count twice: in the paragraph or table category by their type, and in
 * font_format.
 */
const WITH_FONTS = ['para_insert', 'para_insert_kaiti', 'cells_change', 'cells_change_simsun', 'page_header_change']

test('ZOLTRA: categories that share differences are switched together, and the address restores them', async () => {
  const { click, label, shown, query, panel } = await show(ZoltraDiffTypeFilterPanel, WITH_FONTS)
  expect([label(), shown()]).toEqual(['所有差异点 4', [0, 1, 2, 3]])

  // Both paragraph differences are on, so the switch turns 0 and 1 off. That also takes 1 out of
  // font_format, which stays partly on through 3 and is therefore still named in the address.
  await click(/^段落差异\s*2\/2$/)
  expect(shown()).toEqual([2, 3])
  await expect.poll(() => query().activeTypes).toEqual(['table', 'font_format'])

  // A switch that is partly on goes off, so 2/4 leads to 0/4, and it takes another click to get
  // all four.
  await click('2/4')
  expect([label(), shown()]).toEqual(['所有差异点 0', []])
  await click('0/4')
  expect(shown()).toEqual([0, 1, 2, 3])

  // The two categories hold 1, 2 and 3 between them, but 1 also belongs to the paragraph category,
  // which the address does not name, so it is dropped and 2 and 3 remain.
  panel.value?.changeActiveDiffType({ type: 'all', activeTypes: ['table', 'font_format'] })
  expect(shown()).toEqual([2, 3])
})

test('ZOLTRA: once the difference list has given up its types, the panel has its own again, within the chapter', async () => {
  const { click, shown, panel } = await show(ZoltraDiffTypeFilterPanel, TYPES)
  await click('段落新增 2')
  // Sliced after the ids were given, so the chapter keeps ids 1 to 5 and lacks 0.
  const chapter = toRecords(TYPES).slice(1)
  store.commit('pdfDiffResultModule/SET_DIFF_FILTERS', { chapterIds: chapter, types: TYPES.slice(0, 5) })
  // The panel's own type matches 0 and 2, but the chapter set in the meantime stays in force,
  // which leaves 2.
  panel.value?.restoreChoice?.()
  expect(shown()).toEqual([2])
})

test('ZOLTRA: the difference list shows what it ticks, also what the panel leaves out, until it closes', async () => {
  const { click, shown, panel, props } = await show(ZoltraDiffTypeFilterPanel, WITH_FONTS)
  // filterByTypes is called with type names alone, so the groups are put into the store
  // beforehand.
  store.commit('pdfDiffResultModule/SET_DIFF_TYPES', props.diffTypes)
  await click(/^段落差异\s*2\/2$/)
  // The list can show what the panel's choice excludes: 4 is a page header, 0 was switched off by
  // the click above, and font_format brings back 1.
  for (const [type, ids] of [
    ['page_header_change', [4]],
    ['para_insert', [0]],
    ['font_format', [1, 3]],
  ] as const) {
    filterByTypes([type])
    panel.value?.giveWay?.()
    expect(shown()).toEqual(ids)
  }
  // Ticking "all" in the list does not widen the panel's choice: once restored, it is again 2 and
  // 3.
  filterByTypes(['all'])
  panel.value?.restoreChoice?.()
  expect(shown()).toEqual([2, 3])
})

test('ZOLTRA: font differences are found whatever their type, and a switch after an entry starts alone', async () => {
  const { click, shown, panel } = await show(ZoltraDiffTypeFilterPanel, WITH_FONTS)
  panel.value?.changeActiveDiffType({ type: 'category', activeTypes: ['font_format'] })
  expect(shown()).toEqual([1, 3])
  // The switch reads 0/2 although 3 is shown through the font entry: an entry does not count as
  // switched on. So the click adds 2 and 3 to nothing, and 1 disappears.
  await click(/^表格差异\s*0\/2$/)
  expect(shown()).toEqual([2, 3])
})
