import type { AnnotationData } from '@viewer/core/annotationRecords'
import { expect, test } from 'vitest'
import { makeCommentedPdf } from './fixtures/commentedPdf'
import { mouseOn, prepareHostPages } from './harness/hostPage'

const { openHostPage, reloadHostPage } = await prepareHostPages()

interface Store {
  kept: AnnotationData[]
  deleted: string[]
}

test("what users do to the file's own comments holds for a host that keeps it until the next opening", async () => {
  const comments = ['to correct', 'to delete', 'to leave'].map((text, index) => ({ page: 12, top: 100 * index, text }))
  const page = await openHostPage({ '/a.pdf': await makeCommentedPdf(12, comments) })
  const mouse = mouseOn(page, 'a', 12)
  const shown = () => page.locator('#a .popupContent').allTextContents()

  async function open(store: Store) {
    const viewer = await page.evaluateHandle(async ({ kept, deleted }) => {
      const app = await host.openInColumn('a')
      const records = new Map<string, AnnotationData>()
      app.addEventListener('annot-updated', ({ data }) => records.set(data.id, data))
      app.addEventListener('annot-removed', ({ data }) => {
        records.delete(data.id)
        deleted.push(data.id)
      })
      app.insertAnnotation(kept)
      for (const id of deleted) app.removeAnnotationById(id)
      app.toolbarControl.goPageByNumber(12)
      return { records, deleted }
    }, store)
    return () => viewer.evaluate(({ records, deleted }): Store => ({ kept: [...records.values()], deleted }))
  }

  const save = await open({ kept: [], deleted: [] })
  await expect.poll(shown).toEqual(['to correct', 'to delete', 'to leave'])
  await mouse.click([80, 15])
  await page.locator('.popupAnnotation:visible').getByLabel('编辑').click()
  await page.locator('.popupTextarea:visible').fill('corrected')
  await page.keyboard.press('Control+Enter')
  await mouse.click([80, 115])
  await page.locator('.control-bar-wrapper.show [title="删除"]').click()
  await expect.poll(shown).toEqual(['corrected', 'to leave'])

  const store = await save()
  await reloadHostPage(page)
  const saveAgain = await open(store)
  await expect.poll(shown).toEqual(['corrected', 'to leave'])
  expect(await saveAgain()).toEqual(store)
})
