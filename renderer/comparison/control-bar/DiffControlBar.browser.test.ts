import 'element-plus/dist/index.css'
import { setBuildSettings } from '@tests/setBuildSettings'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { EventBus } from '@/base/EventBus'
import { loadSvg } from '@/base/icons/loadSvg'
import { getDiffTypeDetail } from '@/store/differenceTypes'
import type { MultiDiffItem } from '@/store/formatDiff'
import { store } from '@/store/store'
import DiffControlBar from './DiffControlBar.vue'
import DiffTypeIcon from './DiffTypeIcon.vue'

enableAutoUnmount(afterEach)
beforeAll(loadSvg)

/** On pages 1000 px apart, 150 points from the top: 250 px into the strip on the first page. */
function diffOnPage(page: number | null, id: number | string = 100 + (page ?? 0)): MultiDiffItem {
  const leftFirstBox: MultiDiffItem['leftFirstBox'] = page === null ? null : { page, outline: [0, 150, 10, 160] }
  return { id, type: 'para_insert', diffType: getDiffTypeDetail('para_insert'), leftFirstBox }
}

function docSizeOf(pages: number) {
  return { headerHeight: 40, docHeight: pages * 1000, pagesHeight: Array(pages).fill(990), pageMargin: 10, scale: 1 }
}

function mountStrip(diffList: MultiDiffItem[], props: InstanceType<typeof DiffControlBar>['$props'] = {}) {
  const strip = mount(DiffControlBar, {
    props: { diffList, diffTotal: diffList.length, docSize: docSizeOf(3), ...props },
    attrs: { style: 'height: 600px; --footer-height: 32px' },
    attachTo: document.body,
  })
  const icon = (index: number) => strip.get(`[data-index="${index}"]`)
  const indexes = (selector = '') =>
    strip.findAll(`.diff-control-item${selector}`).map((item) => Number(item.attributes('data-index')))
  return { strip, icon, indexes, requests: () => strip.emitted('change-current-diff') ?? [] }
}

test('icons stand for the index of their difference, also behind one that has no icon', async () => {
  const { strip, icon, indexes, requests } = mountStrip([diffOnPage(0), diffOnPage(null), diffOnPage(0)])
  expect(icon(2).element.getBoundingClientRect().top - strip.element.getBoundingClientRect().top).toBe(274)

  await userEvent.click(icon(2).element)
  expect(strip.emitted('diff-icon-click')).toHaveLength(1)
  expect(indexes('.active')).toEqual([2])

  strip.vm.selectDiffItem(1)
  await nextTick()
  expect(indexes('.active')).toEqual([])
  expect(requests()).toEqual([
    [2, { ignoreAutoJump: true, inCenter: true }],
    [1, { inCenter: true }],
  ])
})

test('until the document is measured the strip is covered and asks for nothing', async () => {
  const { strip, indexes, requests } = mountStrip([diffOnPage(0)], { docSize: {} })
  strip.vm.selectDiffItem(0)
  expect(strip.text()).toContain('加载中...')
  expect(requests()).toEqual([])

  await strip.setProps({ docSize: docSizeOf(1) })
  expect(strip.text()).not.toContain('加载中...')
  expect(indexes('.active')).toEqual([0])
})

test('of 5,000 icons only those near the view are in the page, and the active one wherever it is', async () => {
  const diffs = Array.from({ length: 5000 }, (_, index) => diffOnPage(Math.floor(index / 50), index))
  const { strip, icon, indexes } = mountStrip(diffs, { docSize: docSizeOf(100), currentDiffIndex: 4000 })
  expect(indexes('.active')).toEqual([4000])
  expect(strip.text()).toContain('双屏滚动')

  // stacked 24 px apart, they reach beyond the end of the document
  strip.element.scrollTop = 250 + 4900 * 24
  await expect.poll(indexes).toEqual(expect.arrayContaining([4000, 4900, 4924]))
  expect(indexes().length).toBeLessThan(120)
  expect(strip.text()).not.toContain('双屏滚动')

  // both documents are put level with the active icon, so none may end up beside their footers
  strip.element.scrollTop = strip.element.scrollHeight
  await expect.poll(() => indexes().at(-1)).toBe(4999)
  const bottomOf = ({ element }: { element: Element }) => element.getBoundingClientRect().bottom
  expect(bottomOf(icon(4999))).toBeLessThan(bottomOf(strip) - 32)
})

test('the strip ends as far below an icon that made way as the document does below its marks', () => {
  const diffs = Array.from({ length: 5 }, (_, id) => diffOnPage(0, id))
  const { strip } = mountStrip(diffs, { docSize: { ...docSizeOf(1), docHeight: 400 } })
  // with its header the document is 440 px high, and the last icon stands 4 × 24 px below its marks
  expect(strip.get('.diff-control-items').element.clientHeight).toBe(440 + 96)
})

test('the navigator steps, takes a typed number within the total, and drops its tip when used', async () => {
  const { strip, requests } = mountStrip(
    [0, 1, 2].map((page) => diffOnPage(page)),
    { currentDiffIndex: 0 },
  )
  EventBus.emit('toggle-diff-navigator-tip', { visible: true, text: '点击切换差异' })
  await nextTick()
  expect(strip.text()).toContain('点击切换差异')
  expect(strip.get('.previous').attributes()).toHaveProperty('disabled')

  await userEvent.click(strip.get('.next').element)
  expect(strip.text()).not.toContain('点击切换差异')
  for (const typed of ['0', 'x', '4', '1.5', '', '3']) {
    await strip.get('input').setValue(typed)
    await strip.get('input').trigger('keydown', { key: 'Enter' })
  }
  expect(requests()).toEqual([
    [1, {}],
    [2, { inCenter: true, ignoreAutoJump: true }],
  ])
})

test('the ignore toggle is reached from the icon and selects the difference before it reports it', async () => {
  setBuildSettings({ APP_DIST: 'KOSMAR' })
  const { strip, icon, requests } = mountStrip([diffOnPage(0)])
  await userEvent.hover(icon(0).element)
  await expect.element(page.getByText('第1页')).toBeVisible()
  await userEvent.click(page.elementLocator(document.querySelector('.icon-ignore') ?? document.body))
  expect(requests()).toEqual([[0, { inCenter: true, updateCurrentIndex: true }]])
  expect(strip.emitted('ignore-diff-item')).toEqual([[100]])

  await strip.setProps({ ignoreIds: [100] })
  expect(getComputedStyle(icon(0).get('svg').element).fill).toBe('rgb(204, 204, 204)')
  expect(document.querySelector('.ignore-tooltip-popover .icon-ignore-revert')).not.toBeNull()

  store.commit('SET_IS_DEMO', true)
  await nextTick()
  expect(document.querySelector('.ignore-tooltip-popover')).toBeNull()
  store.commit('SET_IS_DEMO', false)

  store.commit('pdfDiffResultModule/SET_TWO_DIFF_RESULT_COMPARE', [{ id: 1 }, { id: 2 }])
  await nextTick()
  expect(document.querySelector('.ignore-tooltip-popover')).toBeNull()
  await expect.element(page.getByText('第1页')).toBeVisible()

  await strip.setProps({ disabledIconFeature: true })
  await expect.element(page.getByText('第1页')).not.toBeInTheDocument()
})

test('one-to-many: a sub-file icon asks for its document, and an old result cannot be ignored', async () => {
  const { leftFirstBox } = diffOnPage(0)
  const part = {
    type: 'para_delete',
    leftFirstBox,
    rightFirstBox: { id: 'a', type: '', page: 0, outline: [0, 0, 1, 1] },
  } satisfies MultiDiffItem['sub1_diffs']
  const entry = { ...diffOnPage(0, 'old-1'), sub1_diffs: part, sub2_diffs: part, sub3_diffs: part }
  const { strip, icon } = mountStrip([entry], { mode: 'PDF_MULTI', currentSubFileNum: 1, displaySubFileNums: [1, 3] })
  const subFileIcons = icon(0).findAll('.icon-diff')
  for (const { element } of subFileIcons) await userEvent.click(element)
  expect([subFileIcons.length, strip.emitted('change-right-diff-document')]).toEqual([2, [[3]]])

  await expect.poll(() => document.querySelector('.choose-document-popover .icon-ignore')).not.toBeNull()
  document.querySelector<HTMLElement>('.choose-document-popover .icon-ignore')?.click()
  await expect.element(page.getByText('当前数据为旧对比结果', { exact: false })).toBeVisible()
  expect(strip.emitted('ignore-diff-item')).toBeUndefined()
})

test.each(['letter_case', 'font_format', 'date_check', 'equal', 'repeat-check'])(
  '%s has a visible icon',
  (diffType) => {
    const icon = mount(DiffTypeIcon, { props: { diffType }, attachTo: document.body })
    expect(icon.get('use, span > span').element.getBoundingClientRect().width).toBeGreaterThan(4)
  },
)
