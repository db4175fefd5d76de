import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject, test } from 'vitest'
import { openBrowser, startWebService } from './harness/openBrowser'
import { listLoaded } from './harness/uploadPair'

test('the list page loads no script with the PDF library', async () => {
  const { page } = await openBrowser(await startWebService(), { signedIn: true })
  const scripts: Promise<string>[] = []
  page.on('response', (response) => response.request().resourceType() === 'script' && scripts.push(response.text()))
  const hasLibrary = async () =>
    (await Promise.all(scripts)).some((text) => text.includes('RenderingCancelledException'))

  await page.goto('#/projectList')
  await listLoaded(page)
  expect(await hasLibrary()).toBe(false)

  await page.goto('#/diffResultDemo')
  await expect.poll(hasLibrary).toBe(true)
})

test('the pages ship the engine once, and the licences of what they bundle', () => {
  const pages = join(inject('dist'), 'web')
  const files = readdirSync(pages, { recursive: true, encoding: 'utf8' })
  expect(files.filter((path) => /(pdfium|tormel)[^/]*\.wasm$/.test(path))).toHaveLength(1)
  expect(readFileSync(join(pages, 'licenses/packages.md'), 'utf8')).toMatch(/^## element-plus/m)
  expect(readFileSync(join(pages, 'licenses/pdfium.txt'), 'utf8')).toContain('PDFium Authors')
})

test.each([
  { what: 'the reading history', text: 'tormel_history' },
  { what: 'the collaboration', text: 'remove-data' },
  { what: "the collaboration's library", text: 'automerge' },
  { what: 'the marks of named entities', text: 'ner-tooltip' },
  { what: 'the editing of text', text: 'proofread-mark' },
  { what: 'the container of several documents', text: 'collection-line' },
])('the pages ship nothing of $what, which only other hosts of the viewer use', ({ text }) => {
  const pages = join(inject('dist'), 'web')
  const holdsText = (path: string) =>
    /\.(m?js|css)$/.test(path) && readFileSync(join(pages, path), 'utf8').includes(text)
  const files = readdirSync(pages, { recursive: true, encoding: 'utf8' })
  expect(files.filter((path) => path.includes(text) || holdsText(path))).toEqual([])
})
