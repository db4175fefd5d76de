import type { Point } from '@viewer/core/viewerUtils'
import type { Locator, Page } from 'playwright-core'
import { bundleModuleForPage } from './bundleForPage'
import { fileBrowser } from './fileBrowser'
import { openBarePage, runInPage } from './openBarePage'

declare global {
  /** In a page from `openHostPage`. */
  const host: typeof import('../fixtures/extensionsPage')
}

/** For the top level of a test file: one browser, whose bare pages have the viewer and its extensions as `host`. */
export async function prepareHostPages() {
  const [bundle, browser] = await Promise.all([
    bundleModuleForPage('tests/fixtures/extensionsPage.ts', 'host'),
    fileBrowser(),
  ])

  async function openHostPage(files: Record<string, Uint8Array>, expectedProblems?: RegExp): Promise<Page> {
    const page = await openBarePage(browser, bundle, files, expectedProblems)
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
    return page
  }
  async function reloadHostPage(page: Page): Promise<void> {
    await page.reload()
    await runInPage(page, bundle)
  }
  return { openHostPage, reloadHostPage }
}

/** The browser's own mouse on one page of the viewer in the column `id`. Points are pixels of the page as shown. */
export function mouseOn(page: Page, id: string, pageNumber = 1) {
  const layer = page.locator(`#${id} .page[data-page-number="${pageNumber}"] .annotationLayer`)
  async function moveTo([x, y]: Point, steps = 1) {
    await layer.locator('.annotation-bg').waitFor()
    const corner = await boxOf(layer)
    await page.mouse.move(corner.x + x, corner.y + y, { steps })
  }
  async function drag(from: Point, to: Point) {
    await moveTo(from)
    await page.mouse.down()
    if (to !== from) await moveTo(to, 5)
    await page.mouse.up()
  }
  return { layer, moveTo, drag, click: (at: Point) => drag(at, at) }
}

export async function boxOf(locator: Locator) {
  const box = await locator.boundingBox()
  if (!box) throw new Error(`${locator} is not shown`)
  return box
}
