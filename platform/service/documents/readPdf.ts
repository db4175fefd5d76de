import { ERROR_CODES } from '@platform/pdf-engine/EngineBindings'
import type { PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import type { PictureLooks } from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { DocumentOpenError, readDocumentLayout } from '@platform/pdf-engine/readDocumentLayout'
import { sumBy } from 'lodash-es'
import { findRunningTexts } from './pdf/findRunningTexts'
import { isMostlyPicture } from './pdf/isMostlyPicture'
import { leaveOutLineNumbers } from './pdf/leaveOutLineNumbers'
import { matchDrawings } from './pdf/matchDrawings'
import { readPassages } from './pdf/readPassages'
import type { ReadDocument } from './ReadDocument'
import { Refusal } from './Refusal'
import { turnPages, turnsToShown, turnsToUpright } from './turnPages'
import { withEngine } from './withEngine'

type OnPage = (done: number, total: number) => void

/** How long a document may take in milliseconds, and its pages each. The slowest honest ones need a tenth of it. */
const TIME_LIMIT = { document: 300_000, page: 5_000 }
/** In characters. Two documents of this length take two thirds of the memory that the worker may have. */
const TEXT_LIMIT = 10_000_000

async function readPages(bytes: Uint8Array, name: string, onPage?: OnPage, looks?: PictureLooks) {
  const start = performance.now()
  let length = 0
  function onPageInLimits(done: number, total: number, { blocks }: PageLayout) {
    if (performance.now() - start > TIME_LIMIT.document + total * TIME_LIMIT.page)
      throw new Refusal(`“${name}”过于复杂，读取超时`)
    length += sumBy(
      blocks.flatMap(({ lines }) => lines),
      ({ chars }) => chars.length,
    )
    if (length > TEXT_LIMIT) throw new Refusal(`“${name}”共 ${total} 页，超过 ${TEXT_LIMIT / 10_000} 万个字符的上限`)
    onPage?.(done, total)
  }
  try {
    const { pages, isPlaceholder } = await withEngine((engine) =>
      readDocumentLayout(engine, bytes, { onPage: onPageInLimits, looks }),
    )
    if (isPlaceholder) throw new Refusal(`“${name}”是 PDF 文件包或动态表单，页面上没有其内容，本地服务不能读取`)
    return pages.map((page) => ({ ...page, turns: 0 }))
  } catch (error) {
    if (!(error instanceof DocumentOpenError)) throw error
    const reason = error.code === ERROR_CODES.PASSWORD ? '有密码保护' : '已损坏'
    throw new Refusal(`“${name}”${reason}，无法打开`)
  }
}

/**
 * A PDF as the comparison sees it. Rejects with a `Refusal` where a comparison would overlook something. `looks` takes what
 * its pictures look like, by their hashes.
 */
export async function readPdf(
  bytes: Uint8Array,
  name: string,
  onPage?: OnPage,
  looks?: PictureLooks,
): Promise<ReadDocument> {
  if (!/\.pdf$/i.test(name)) throw new Refusal(`本地服务只能比对 PDF 文档，不支持“${name}”的格式`)
  const read = await readPages(bytes, name, onPage, looks)
  turnPages(read, turnsToUpright)
  const pages = leaveOutLineNumbers(read)
  matchDrawings(pages.flatMap(({ pictures }) => pictures))
  const running = findRunningTexts(pages)
  const scans = pages.filter((page) => isMostlyPicture(page, running))
  if (scans.length > pages.length / 2) throw new Refusal(`“${name}”是扫描件，本地服务不能识别扫描件`)
  if (pages.every(({ blocks }) => blocks.length === 0)) throw new Refusal(`“${name}”没有可读取的文字`)
  const document = readPassages(pages, running)
  turnPages(pages, turnsToShown, [...document.body, ...document.page_header, ...document.page_footer])
  return document
}
