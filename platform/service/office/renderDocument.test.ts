import { type DocxParts, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, onTestFinished, test } from 'vitest'
import { renderWord } from './renderDocument'
import { readWord } from './word/readWord'

/** In CSS pixels. */
const PANE = 500

async function openInPane(body: string, parts: DocxParts) {
  const page = await (await fileBrowser()).newPage()
  onTestFinished(() => page.close())
  const { html } = renderWord(readWord(makeDocx(body, parts), 'a.docx'))
  const pane = `<div class="html-page" style="width: ${PANE}px"><div style="min-width: min-content">${html}</div></div>`
  await page.setContent(`<!doctype html>${pane}`)
  return page
}

test('a heading is as large and as bold as the document sets it, whatever its style is called', async () => {
  const style = (name: string, look: string) =>
    `<w:style w:type="paragraph" w:styleId="${name}"><w:name w:val="${name}"/><w:rPr>${look}</w:rPr></w:style>`
  const styled = (text: string, name: string) => paragraph(text, `<w:pStyle w:val="${name}"/>`)
  const body = [
    paragraph(run('Lease', '<w:sz w:val="30"/>')),
    styled('Rent', 'heading 1'),
    styled('The tenant pays the rent in advance.', 'heading 2'),
    paragraph('The rent is due on the first day of each month.'),
  ]
  const styles = style('heading 1', '<w:b/><w:sz w:val="24"/>') + style('heading 2', '')
  const page = await openInPane(body.join(''), { styles })
  const looks = await page.locator('[data-zqdid]').evaluateAll((paragraphs) =>
    paragraphs.map((each) => {
      const { fontSize, fontWeight } = getComputedStyle(each.querySelector('b') ?? each)
      return `${fontSize} ${fontWeight}`
    }),
  )
  expect(looks).toEqual(['21px 400', '16.8px 700', '14px 400', '14px 400'])
})

test('neither a picture that no browser can draw nor a long address makes a page wider than its pane', async () => {
  const drawing = `<w:r><w:drawing><wp:inline xmlns:wp="drawing"><wp:extent cx="9525000"/><a:blip r:embed="plan"/></wp:inline></w:drawing></w:r>`
  const others = [{ path: 'word/plan.bmp', type: 'image', content: new Uint8Array(64) }]
  const address = `https://example.com/${'0123456789'.repeat(10)}`
  const page = await openInPane(paragraph(drawing) + table(['Plan', address], ['Garden', address]), { others })
  expect(await page.locator('.html-page').evaluate(({ scrollWidth }) => scrollWidth)).toBe(PANE)
  expect(await page.getByText('[图片]').isVisible()).toBe(true)
})
