// Makes the demo comparison anew from contract.txt: node --import tsx scripts/demo/makeDemo.ts
// In that text {old/new} differs between the versions; a line after "- " is the old one's only, after "+ " the new one's.
// Needs the fonts of Debian's packages fonts-arphic-gbsn00lp and fonts-wqy-microhei.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { compareDocuments } from '@platform/service/compare/compareDocuments.ts'
import { readPdf } from '@platform/service/documents/readPdf.ts'
import type { CompareInfo } from '@/session/protocol/CompareInfo.ts'
import { launchChromium } from '../launchChromium.ts'
import { ROOT } from '../paths.ts'

const FOLDER = join(ROOT, 'renderer/static/data/demo')
const VERSIONS = [
  { name: '采购合同（初稿）.pdf', without: '+ ', keep: '$1', header: '智能仓储系统采购及服务合同（初稿）' },
  { name: '采购合同（修订稿）.pdf', without: '- ', keep: '$2', header: '智能仓储系统采购及服务合同（修订稿）' },
]

const STYLE = `
  body { font: 14pt/2.1 'AR PL SungtiL GB'; text-spacing-trim: space-all }
  h1, h2, h3, h4 { font-family: 'WenQuanYi Micro Hei'; font-weight: normal; break-after: avoid }
  h1 { margin: 20pt 0 30pt; font-size: 24pt; text-align: center }
  h2, h4 { margin: 24pt 0 12pt; font-size: 19pt; text-align: center }
  h3 { margin: 18pt 0 6pt; font-size: 16pt }
  p { margin: 0 0 14pt; text-indent: 2em }
  nav { margin: 0 0 4pt 5em }
  hr { border: 0; break-after: page }
  table { width: 100%; margin: 0 0 18pt; border-collapse: collapse; table-layout: fixed; break-inside: avoid }
  td { padding: 3pt 12pt; border: 1px solid; font-size: 12pt }`

const TAGS: Record<string, string | undefined> = { '#': 'h1', '##': 'h2', '###': 'h3', '@': 'h4', '~': 'nav' }

function toHtml(line: string): string {
  if (line === '---') return '<hr>'
  if (line.startsWith('|')) return `<table><tr>${line.replaceAll('|', '<td>')}</table>`
  const [mark] = line.split(' ')
  const tag = TAGS[mark]
  return tag ? `<${tag}>${line.slice(mark.length + 1)}</${tag}>` : `<p>${line}</p>`
}

const margin = (html: string) => `<div style="width:100%;font:9pt 'AR PL SungtiL GB';text-align:center">${html}</div>`

async function print({ without, keep, header }: (typeof VERSIONS)[number]) {
  const body = readFileSync(new URL('./contract.txt', import.meta.url), 'utf8')
    .trim()
    .split('\n')
    .filter((line) => !line.startsWith(without))
    .map((line) => toHtml(line.replace(/^[-+] /, '').replace(/\{(.*?)\/(.*?)\}/g, keep)))
    .join('')
    .replaceAll('</table><table>', '')
  const browser = await launchChromium()
  const page = await browser.newPage()
  await page.setContent(`<title>${header}</title><style>${STYLE}</style>${body}`)
  const bytes = await page.pdf({
    format: 'A4',
    margin: { top: '30mm', bottom: '30mm', left: '28mm', right: '28mm' },
    outline: true,
    tagged: true,
    displayHeaderFooter: true,
    headerTemplate: margin(`<br>${header}`),
    footerTemplate: margin('第<span class="pageNumber"></span>页<br><br>'),
  })
  await browser.close()
  return bytes
}

const files = await Promise.all(VERSIONS.map(print))
const result = compareDocuments(await readPdf(files[0], VERSIONS[0].name), await readPdf(files[1], VERSIONS[1].name))
const info: CompareInfo = {
  cmp_id: 1,
  status: 3,
  file1_id: 649,
  file2_id: 650,
  file1_name: VERSIONS[0].name,
  file2_name: VERSIONS[1].name,
  file1_page_info: result.pageInfo[0],
  file2_page_info: result.pageInfo[1],
  similarity: result.similarity,
  show_similarity_ratio: true,
  config: {},
}

mkdirSync(FOLDER, { recursive: true })
const writeJson = (name: string, value: unknown) => writeFileSync(join(FOLDER, name), `${JSON.stringify(value)}\n`)
writeJson('info', { status: 'ok', data: info })
writeJson('data', result.differences)
for (const side of [0, 1]) {
  writeFileSync(join(FOLDER, `pdf${side + 1}`), files[side])
  writeJson(`syllabus${side + 1}`, { status: 'ok', data: { syllabus: result.syllabus[side] } })
}
console.log(result.detail_diff_count)
