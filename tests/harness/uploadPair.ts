import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { temporaryFolder } from './temporaryFolder'

/** Contents by file name, or by path. */
export type Documents = Record<string, Uint8Array | string>

/** Puts the documents on disk, where the desktop client expects a chosen file to be, and gives their paths. */
export function writeDocuments(documents: Documents): string[] {
  const folder = temporaryFolder()
  return Object.entries(documents).map(([name, content]) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    writeFileSync(join(folder, name), content)
    return join(folder, name)
  })
}

/** Waits until the comparison list shows its rows, or the upload form in their place. */
export async function listLoaded(page: Page): Promise<void> {
  await page.locator('.inline-upload, .project-table > [aria-busy="false"]').waitFor()
}

/** The list's upload form: the one in the page while the list is empty, else the dialog. */
export async function openUploadForm(page: Page): Promise<Locator> {
  await listLoaded(page)
  const form = page.locator('.upload-form')
  if (!(await form.isVisible())) await page.getByRole('button', { name: '上传文档', exact: true }).click()
  return form
}

/** Drags files in from outside the window, as the system does it. */
export async function dropFiles(area: Locator, paths: string[]): Promise<void> {
  await area.hover()
  const box = await area.boundingBox()
  if (!box) throw new Error('The drop area is not shown')
  const session = await area.page().context().newCDPSession(area.page())
  const drag = {
    x: box.x + box.width / 2,
    y: box.y + box.height / 2,
    data: { items: [], files: paths, dragOperationsMask: 1 },
  }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await session.send('Input.dispatchDragEvent', { type, ...drag })
  await session.detach()
}

/** The list's row that shows this text, such as a document's name. */
export function listRow(page: Page, text: string): Locator {
  return page.locator('.list-row').filter({ hasText: text })
}

/**
 * On the comparison list, uploads two documents as a user does. Gives their row, in which the button "比对结果"
 * appears when they have been compared.
 */
export async function uploadPair(page: Page, documents: Documents): Promise<Locator> {
  const form = await openUploadForm(page)
  await form.locator('input[type="file"]').setInputFiles(writeDocuments(documents))
  await page.getByRole('button', { name: '开始比对' }).click()
  return listRow(page, Object.keys(documents)[0]).first()
}
