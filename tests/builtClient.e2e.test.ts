import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { VIEWER } from '@scripts/paths'
import { expect, inject, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { openBrowser, startWebService } from './harness/openBrowser'
import { listLoaded } from './harness/uploadPair'

test('the PDF library is loaded as soon as the list offers a result, and not before', async () => {
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true })
  const scripts: Promise<string>[] = []
  page.on('response', (response) => {
    // the rest of the result's page may still be on its way when the test ends
    if (response.ok() && response.request().resourceType() === 'script') scripts.push(response.text().catch(() => ''))
  })
  const hasLibrary = async () =>
    (await Promise.all(scripts)).some((text) => text.includes('RenderingCancelledException'))

  await page.goto('#/projectList')
  await listLoaded(page)
  expect(await hasLibrary()).toBe(false)

  const [left, right] = [await makePdf({ pages: ['100 euros'] }), await makePdf({ pages: ['900 euros'] })]
  await service.api.compare({ left, right })
  await page.reload()
  await expect.poll(hasLibrary).toBe(true)
})

test('the pages ship the engine once, and the licences of what they bundle', () => {
  const pages = join(inject('dist'), 'web')
  const files = readdirSync(pages, { recursive: true, encoding: 'utf8' })
  expect(files.filter((path) => /(pdfium|tormel)[^/]*\.wasm$/.test(path))).toHaveLength(1)
  expect(readFileSync(join(pages, 'licenses/packages.md'), 'utf8')).toMatch(/^## element-plus/m)
  expect(readFileSync(join(pages, 'licenses/pdfium.txt'), 'utf8')).toContain('PDFium Authors')
})

/** The folder's files that have the text in their name or, if they are code, in their content. */
function filesWith(text: string, folder: string): string[] {
  const isCode = (path: string) => /(?<!\.test)\.(ts|m?js|css)$/.test(path)
  const holdsText = (path: string) => isCode(path) && readFileSync(join(folder, path), 'utf8').includes(text)
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  return files.filter((path) => path.includes(text) || holdsText(path))
}

test.each([
  { what: 'the reading history', source: 'extensions/Chronicle', text: 'tormel_history' },
  { what: 'the collaboration', source: 'extensions/CollabService', text: 'remove-data' },
  { what: "the collaboration's library", source: 'extensions/CollabService', text: 'automerge' },
  { what: 'the marks of named entities', source: 'extensions/NERExtension', text: 'ner-tooltip' },
  { what: 'the editing of text', source: 'extensions/TextDiff', text: 'proofread-mark' },
  { what: 'the container of several documents', source: 'application/container', text: 'collection-line' },
])('the pages ship nothing of $what, which only other hosts of the viewer use', ({ source, text }) => {
  expect(filesWith(text, join(VIEWER, source)), 'its code no longer has the text').not.toEqual([])
  expect(filesWith(text, join(inject('dist'), 'web'))).toEqual([])
})
