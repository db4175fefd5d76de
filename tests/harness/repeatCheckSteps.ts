import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { toast } from './pageSteps'
import { resultPage } from './resultSteps'

export const asUploads = (files: Record<string, Uint8Array>) =>
  Object.entries(files).map(([name, bytes]) => ({
    name,
    mimeType: 'application/octet-stream',
    buffer: Buffer.from(bytes),
  }))

/** Each element's text, with single blanks. */
export const textsOf = async (elements: Locator) =>
  (await elements.allInnerTexts()).map((text) => text.replace(/\s+/g, ' ').trim())

/** The list of projects and its dialog, as their user sees and works them. */
export function projectList(page: Page) {
  const dialog = page.getByRole('dialog', { name: '新建项目' })
  return {
    dialog,
    row: (name: string) => page.locator('.list-row', { hasText: name }),
    pairRows: page.locator('.pair-list .list-row'),
    toast: (text: string) => toast(page, text),
    heldNames: () => textsOf(dialog.locator('.document-area li')),

    async begin(name: string) {
      await page.getByRole('button', { name: '新建项目' }).click()
      await dialog.getByPlaceholder('请输入项目名称').fill(name)
    },
    /** Into the last area, which is the documents'. */
    add: (files: Record<string, Uint8Array>) =>
      dialog.locator('input[type=file]').last().setInputFiles(asUploads(files)),
    submit: () => dialog.getByRole('button', { name: '开始查重' }).click(),
  }
}

/** A result page of the repeat check. */
export function pairPage(page: Page) {
  /** For each line that is drawn, what it joins: "left" for a current mark on screen there, "right", "entry", "icon". */
  const lines = () =>
    page.evaluate(() => {
      const ends = {
        left: '.left-container :is(.annotation.active, [data-diff-line-anchor])',
        right: '.right-container .annotation.active',
        entry: '.recheck-company-active',
        icon: '.diff-control-item.active',
      }
      const touches = (selector: string, { x, y }: DOMPoint) =>
        y > 0 &&
        y < innerHeight &&
        [...document.querySelectorAll(selector)].some((element) => {
          const { left, top, right, bottom } = element.getBoundingClientRect()
          return x > left - 4 && x < right + 4 && y > top - 4 && y < bottom + 4
        })
      return [...document.querySelectorAll<SVGPolylineElement>('.diff-line-container polyline')]
        .map(({ points }) => [points[0], points[points.length - 1]])
        .map((tips) =>
          Object.entries(ends).flatMap(([name, selector]) => (tips.some((tip) => touches(selector, tip)) ? name : [])),
        )
        .map((names) => names.join('-'))
        .sort()
    })

  return {
    ...resultPage(page),
    hasLines: (...expected: string[]) => expect.poll(lines, { timeout: 30_000 }).toEqual(expected),
    tabs: () => textsOf(page.getByRole('tab')),

    async toggleIgnored(index: number) {
      await page.locator(`.diff-control-item[data-index="${index}"]`).hover()
      await page.locator('.ignore-tooltip-popover .svg-font-icon').click()
    },

    async switchTo(rightName: string) {
      await page.getByRole('button', { name: '切换查重任务' }).click()
      await page.locator('.pairs button', { hasText: rightName }).first().click()
    },

    /** Clicks a number of the review's filter. */
    async review(kind: string, verdict: '一致' | '不一致') {
      await page.locator('.recheck-filter').click()
      const cells = page.locator('.recheck-counts tr', { hasText: kind }).locator('td')
      await cells
        .nth(verdict === '一致' ? 2 : 1)
        .getByRole('button')
        .click()
    },
  }
}
