import { type Point, toViewPoint } from '@viewer/core/viewerUtils'
import type { TextDiffOptions } from '@viewer/extensions/TextDiff'
import { expect } from 'vitest'
import { bundleForPage } from './bundleForPage'
import { fileBrowser } from './fileBrowser'
import { mouseOn } from './hostPage'
import { openBarePage } from './openBarePage'

declare const fixture: typeof import('../fixtures/annotatingPage')

/** For the top level of a test file: one browser, whose pages show "/a.pdf" with the tool for editing text chosen. */
export async function prepareEditingPages() {
  const [script, browser] = await Promise.all([
    bundleForPage('tests/fixtures/annotatingPage.ts', 'fixture'),
    fileBrowser(),
  ])

  return async (files: Record<string, Uint8Array>, options?: TextDiffOptions) => {
    const page = await openBarePage(browser, script, files)
    const app = await page.evaluateHandle((options) => fixture.showEditor('/a.pdf', options), options)
    const mouse = mouseOn(page, 'viewer')
    await mouse.layer.locator('.annotation-bg').waitFor()
    const input = page.locator('#viewer .edit-box-input')

    /** How the first page is shown. */
    const getView = () =>
      app.evaluate((app) => {
        const { viewBox, rotation, scale } = app.pages[0].viewport
        return { width: viewBox[2], height: viewBox[3], rotation, scale }
      })

    /** Points at a point of the unrotated first page until its paragraph is framed, and clicks there. */
    async function openAt(point: Point) {
      const shown = toViewPoint(await getView(), point)
      const isFramed = async () => {
        await mouse.moveTo(shown)
        return app.evaluate((app, [x, y]) => {
          const [x1, y1, x2, y2] = app.textDiffExtension?.textDiffUIService.currentFrame?.data.rect ?? [0, 0, 0, 0]
          return x1 < x && x < x2 && y1 < y && y < y2
        }, point)
      }
      await expect.poll(isFramed).toBe(true)
      await mouse.click(shown)
      await page.locator('.edit-box-input:focus').waitFor()
    }

    /** Selects the first `old` in the box, behind `before`, and types `text` over it. */
    async function retype(before: string, old: string, text: string) {
      const start = (await input.inputValue()).indexOf(before + old) + before.length
      expect(start, before + old).toBeGreaterThanOrEqual(before.length)
      const range = [start, start + old.length]
      await input.evaluate((box: HTMLTextAreaElement, [start, end]) => box.setSelectionRange(start, end), range)
      await (text ? page.keyboard.type(text) : page.keyboard.press('Backspace'))
    }

    const records = () => app.evaluate((app) => app.annotationManager.filter().map(({ data }) => data))
    return { page, app, mouse, input, getView, openAt, retype, records }
  }
}
