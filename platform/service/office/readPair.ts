import type { PictureLooks } from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { adoptNamedTexts } from '../compare/named-texts/adoptNamedTexts'
import { isPdf, isWord, isWorkbook } from '../documents/documentFormat'
import { type PrintedPicture, toPrinted } from '../documents/pdf/matchPictures'
import type { ReadDocument } from '../documents/ReadDocument'
import { Refusal } from '../documents/Refusal'
import { readPdf } from '../documents/readPdf'
import { refuseNameless } from '../documents/refuseNameless'
import { type RenderedDocument, renderWord } from './renderDocument'
import { sharePictures } from './sharePictures'
import { nameSymbols } from './word/nameSymbols'

export type Reader<Content> = (
  bytes: Uint8Array,
  name: string,
  onPage?: (done: number, total: number) => void,
) => Content | Promise<Content>

type PairDocument = ReadDocument | RenderedDocument

async function readWordDocument(
  bytes: Uint8Array,
  name: string,
  isBesidePrint: boolean,
  showLife?: () => void,
): Promise<RenderedDocument> {
  if (!isWord(name)) throw new Refusal(`本地服务只能比对 PDF、DOCX 和 XLSX 文档，不支持“${name}”的格式`)
  const { readWord } = await import('./word/readWord')
  const read = readWord(bytes, name)
  showLife?.()
  const document = renderWord(read, isBesidePrint)
  if (document.sources.size === 0) throw new Refusal(`“${name}”没有可读取的文字`)
  return document
}

/**
 * The two documents of a comparison, whatever their formats. `read` runs a reader on the left or the right file. `showLife`
 * is called at every long step that a reader's `onPage` doesn't hear of.
 */
export async function readPair(
  names: readonly string[],
  read: <Content>(file: 1 | 2, reader: Reader<Content>) => Promise<Content>,
  showLife?: () => void,
): Promise<[PairDocument, PairDocument]> {
  if (!names.some((name) => isWorkbook(name))) {
    const prints = new Map<string, PrintedPicture>()
    const keepPicture: PictureLooks['set'] = (hash, look) => {
      if (!prints.has(hash)) prints.set(hash, toPrinted(hash, look))
    }
    const looks = names.some((name) => isWord(name)) ? { set: keepPicture } : undefined
    const readDocument: Reader<PairDocument> = (bytes, name, onPage) =>
      isPdf(name) ? readPdf(bytes, name, onPage, looks) : readWordDocument(bytes, name, names.some(isPdf), showLife)
    const pair: [PairDocument, PairDocument] = [await read(1, readDocument), await read(2, readDocument)]
    for (const [index, name] of names.entries()) refuseNameless(name, pair[index], pair[1 - index])
    if (!looks) return pair
    const [left, right] = pair
    const named: typeof pair = [adoptNamedTexts(left, right), adoptNamedTexts(right, left)]
    for (const [index, document] of named.entries()) {
      if (document.pages.length > 0) nameSymbols(document, named[1 - index])
    }
    if (prints.size > 0) await sharePictures(named, [...prints.values()], showLife)
    return named
  }
  if (!names.every((name) => isWorkbook(name))) throw new Refusal('Excel 对比文件类型必须相同')
  const { readWorkbook } = await import('./workbook/readWorkbook')
  const { renderWorkbooks } = await import('./workbook/renderWorkbooks')
  const readSheets = (file: 1 | 2) => read(file, (bytes, name) => readWorkbook(bytes, name, showLife))
  return renderWorkbooks(await readSheets(1), await readSheets(2), showLife)
}
