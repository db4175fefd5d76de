import { readFile } from 'node:fs/promises'
import type { CompareProgress } from '@/session/protocol/CompareRecord'
import { CONVERT_TYPE } from '@/session/protocol/ConvertTask'
import { isPdf } from '../documents/documentFormat'
import { NO_OCR, Refusal } from '../documents/Refusal'
import { readPdf } from '../documents/readPdf'
import { refuseNameless } from '../documents/refuseNameless'
import { writeFileDurably } from '../storage/writeDurably'
import type { Conversion } from './Conversions'
import { toWordDocument } from './toWordDocument'
import { toWorkbook } from './toWorkbook'

interface ConversionJob extends Pick<Conversion, 'name' | 'type' | 'force_ocr'> {
  path: string
  resultPath: string
}

/** Converts one upload, or rejects with a `Refusal` that says why it cannot. */
export async function runConversion(
  { name, type, force_ocr, path, resultPath }: ConversionJob,
  onProgress: (progress: CompareProgress) => void,
): Promise<void> {
  if (type === CONVERT_TYPE.WORD_TO_PDF) throw new Refusal('本地服务不能排版，无法将 Word 转为 PDF')
  if (force_ocr) throw new Refusal(NO_OCR)
  if (!isPdf(name)) throw new Refusal(`“${name}”不是 PDF 文档`)

  const document = await readPdf(await readFile(path), name, (done, total) =>
    onProgress({ progress: (100 * done) / total }),
  )
  refuseNameless(name, document)
  const { body } = document
  writeFileDurably(
    resultPath,
    await (type === CONVERT_TYPE.PDF_TO_DOCX ? toWordDocument(body) : toWorkbook(body, name)),
  )
}
