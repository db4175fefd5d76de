import { isPdf, isWord, isWorkbook } from '../documents/documentFormat'
import type { ReadDocument } from '../documents/ReadDocument'
import { Refusal } from '../documents/Refusal'
import { readPdf } from '../documents/readPdf'
import { refuseNameless } from '../documents/refuseNameless'
import { type RenderedDocument, renderWord } from './renderDocument'
import { nameBullets } from './word/nameBullets'

export type Reader<Content> = (
  bytes: Uint8Array,
  name: string,
  onPage?: (done: number, total: number) => void,
) => Content | Promise<Content>

type PairDocument = ReadDocument | RenderedDocument

/** Reads a PDF or a Word document, as its name says. */
const readTextDocument: Reader<PairDocument> = async (bytes, name, onPage) => {
  if (isPdf(name)) return readPdf(bytes, name, onPage)
  if (!isWord(name)) throw new Refusal(`本地服务只能比对 PDF、DOCX 和 XLSX 文档，不支持“${name}”的格式`)
  const { readWord } = await import('./word/readWord')
  const document = renderWord(readWord(bytes, name))
  if (document.sources.size === 0) throw new Refusal(`“${name}”没有可读取的文字`)
  return document
}

/** The two documents of a comparison, whatever their formats. `read` runs a reader on the left or the right file. */
export async function readPair(
  names: readonly string[],
  read: <Content>(file: 1 | 2, reader: Reader<Content>) => Promise<Content>,
): Promise<[PairDocument, PairDocument]> {
  if (!names.some((name) => isWorkbook(name))) {
    const pair: [PairDocument, PairDocument] = [await read(1, readTextDocument), await read(2, readTextDocument)]
    for (const [index, name] of names.entries()) refuseNameless(name, pair[index], pair[1 - index])
    if (names.some((name) => isWord(name))) pair.filter(({ pages }) => pages.length > 0).forEach(nameBullets)
    return pair
  }
  if (!names.every((name) => isWorkbook(name))) throw new Refusal('Excel 对比文件类型必须相同')
  const { readWorkbook } = await import('./workbook/readWorkbook')
  const { renderWorkbooks } = await import('./workbook/renderWorkbooks')
  return renderWorkbooks(await read(1, readWorkbook), await read(2, readWorkbook))
}
