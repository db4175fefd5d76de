import { mountInPage } from '@tests/harness/mountInPage'
import { range } from 'lodash-es'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import RepeatCheckListPanel from './RepeatCheckListPanel.vue'
import type { RepeatPanelItem } from './repeatPointGroups'

const point = (id: number, key: string): RepeatPanelItem => ({
  id,
  key,
  leftPageNumber: 1,
  rightPageNumber: id,
  texts: [`Text ${id}`],
})

/** Fifty passages that recur twice (points 0 to 99), and one that recurs once. */
const list = [...range(100).map((id) => point(id, `passage ${Math.floor(id / 2)}`)), point(100, 'single')]

async function open(currentId?: number, height = 400) {
  const onJumpToDiff = vi.fn()
  const ignoreIds = shallowRef<number[]>([])
  await mountInPage(
    () => h(RepeatCheckListPanel, { list, ignoreIds: ignoreIds.value, currentId, onJumpToDiff }),
    height,
  )
  const cards = () => [...document.querySelectorAll<HTMLElement>('.repeat-point-card')]
  const tabs = () =>
    [...document.querySelectorAll('[role=tab]')].map(
      (tab) => `${tab.textContent}${tab.matches('.is-active') ? '*' : ''}`,
    )
  return { ignoreIds, cards, tabs, onJumpToDiff, scroller: () => document.querySelector('ol') }
}

test('cards come twenty at a time, and a search starts again and counts what it finds', async () => {
  const { cards, tabs, scroller } = await open()
  for (const count of [20, 40, 50]) {
    await expect.poll(() => cards().length).toBe(count)
    scroller()?.scrollTo({ top: 100_000 })
  }
  await expect.element(page.getByText('无更多数据')).toBeInTheDocument()

  await page.getByPlaceholder('搜索关键字').fill('text 10')
  await expect.poll(tabs).toEqual(['一对多 (1)*', '一对一 (1)', '已忽略 (0)'])
})

test('where the first cards leave nothing to scroll, more are added', async () => {
  const { cards } = await open(undefined, 6000)
  await expect.poll(() => cards().length).toBe(50)
})

test('the panel follows the current point to its card and its tab', async () => {
  const { ignoreIds, cards, tabs, scroller, onJumpToDiff } = await open(65)
  const middleOf = (element?: Element | null) => {
    const { top = 0, height = 0 } = element?.getBoundingClientRect() ?? {}
    return top + height / 2
  }
  await expect.poll(() => Math.abs(middleOf(cards()[32]) - middleOf(scroller()))).toBeLessThan(2)
  expect([cards().length, cards()[32].matches('.active'), cards()[32].textContent]).toEqual([
    40,
    true,
    expect.stringMatching(/2\/2\s*Text 65/),
  ])

  // half of a group is ignored: the other half now recurs once
  ignoreIds.value = [65]
  await expect.poll(tabs).toEqual(['一对多 (49)', '一对一 (2)', '已忽略 (1)*'])
  cards()[0].click()
  expect(onJumpToDiff).toHaveBeenLastCalledWith(65, { fromIgnoredTab: true })
})

test('a card keeps the point it was stepped to until another card is clicked', async () => {
  const { cards, onJumpToDiff } = await open()
  await page.getByRole('button', { name: '下一个' }).first().click()
  expect(onJumpToDiff.mock.calls).toEqual([[1, undefined]])
  await expect.poll(() => cards()[0].textContent).toContain('2/2')
  cards()[1].click()
  await expect.poll(() => cards()[0].textContent).toContain('1/2')
})
