import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { fillerParagraphs, typeset } from '../fixtures/typeset'

/**
 * Two versions of a contract of three chapters, each longer than a page. Their differences, in order:
 * 1 the price, 2 the days of delivery, 3 a chapter's title that is gone, 4 a new paragraph, 5 the court; and the header.
 */
export async function makeContracts() {
  const version = (price: string, days: string, title: string[], added: string[], court: string, header: string) =>
    typeset(
      [
        '# 第一章 价款',
        `本合同的总价款为人民币${price}万元整，其中已经包含了全部税费。`,
        ...fillerParagraphs(10, 1),
        '# 第二章 交付',
        `乙方应当在合同生效之后${days}日以内将全部设备运抵甲方的仓库。`,
        ...fillerParagraphs(5, 2),
        ...title,
        ...fillerParagraphs(5, 3),
        '# 第三章 争议',
        ...fillerParagraphs(1, 4),
        ...added,
        ...fillerParagraphs(10, 5),
        `协商不成的，任何一方都可以向${court}方所在地的人民法院提起诉讼。`,
      ],
      { header },
    )
  return {
    left: await version('捌拾', '三十', ['## 验收办法'], [], '甲', '设备采购合同（初稿）'),
    right: await version('玖拾', '六十', [], ['争议期间双方继续履行其余条款。'], '乙', '设备采购合同（终稿）'),
  }
}

/** The result page as its user sees and works it. */
export function resultPage(page: Page) {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const navigator = page.locator('.diff-control-nav:visible')
  const column = (side: string) => page.locator(`.${side}-container`)

  const position = async () =>
    `${await navigator.getByRole('textbox').inputValue()} / ${await navigator.locator('.total').innerText()}`

  /** How many of the current difference's marks are on screen in that document. */
  const marksInView = (side: string) =>
    column(side)
      .locator('.annotation.active')
      .evaluateAll((marks) =>
        marks.map((mark) => mark.getBoundingClientRect()).filter(({ top }) => top > 0 && top < innerHeight),
      )
      .then((marks) => marks.length)

  return {
    button,
    column,
    /** The filter button's whole text, with what a narrow toolbar leaves out of it. */
    filterLabel: async () => (await page.locator('.filter-button').textContent())?.trim(),
    /** Left and right. */
    pageNumbers: () =>
      page.locator('.page-tool input').evaluateAll((fields: HTMLInputElement[]) => fields.map(({ value }) => value)),

    /** Waits until the navigator reads "2 / 5" and that difference is marked on screen in both documents. */
    async shows(expected: string) {
      await expect.poll(position, { timeout: 45_000 }).toBe(expected)
      await expect.poll(async () => Math.min(await marksInView('left'), await marksInView('right'))).toBeGreaterThan(0)
    },

    async filterBy(entry: string) {
      await page.locator('.filter-button').click()
      await page.locator('.diff-type-filter-dropdown').getByRole('button', { name: entry }).click()
    },

    openChapter: (title: string) => page.locator('.syllabus-content').getByText(title).click(),
  }
}
