import { createEngineModule } from '@platform/pdf-engine/createEngineModule'
import { ERROR_CODES } from '@platform/pdf-engine/EngineBindings'
import type { EngineModule } from '@platform/pdf-engine/EngineModule'
import { DocumentOpenError, readDocumentLayout } from '@platform/pdf-engine/readDocumentLayout'
import { readEngineBinary } from '@platform/pdf-engine/readEngineBinary'
import { asShown } from './asShown'
import { readPassages } from './pdf/readPassages'
import type { ReadDocument } from './ReadDocument'
import { Refusal } from './Refusal'

let engine: Promise<EngineModule> | undefined

/** A PDF as the comparison sees it. Rejects with a `Refusal` where a comparison would overlook something. */
export async function readPdf(
  bytes: Uint8Array,
  name: string,
  onPage?: (done: number, total: number) => void,
): Promise<ReadDocument> {
  if (!/\.pdf$/i.test(name)) throw new Refusal(`本地服务只能比对 PDF 文档，不支持“${name}”的格式`)
  engine ??= readEngineBinary().then((wasmBinary) => createEngineModule({ wasmBinary }))
  try {
    const { pages } = await readDocumentLayout(await engine, bytes, { onPage })
    const scan = pages.findIndex(({ isScanned }) => isScanned)
    if (scan >= 0) throw new Refusal(`“${name}”的第 ${scan + 1} 页是扫描件，本地服务不能识别扫描件`)
    if (pages.every(({ blocks }) => blocks.length === 0)) throw new Refusal(`“${name}”没有可读取的文字`)
    return readPassages(pages.map(asShown))
  } catch (error) {
    if (!(error instanceof DocumentOpenError)) throw error
    throw new Refusal(
      error.code === ERROR_CODES.PASSWORD ? `“${name}”有密码保护，无法打开` : `“${name}”已损坏，无法打开`,
    )
  }
}
