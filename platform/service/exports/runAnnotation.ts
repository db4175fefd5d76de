import { readFile, writeFile } from 'node:fs/promises'
import type { Side } from '@/session/protocol/DiffRecord'
import { readWholeResult } from '../storage/resultFiles'
import { annotatePdf, type PdfMark } from './annotatePdf'
import { differenceMarks } from './pdfMarks'

interface AnnotationExport {
  path: string
  /** What to mark. It can be one side's differences, from the stored result at `comparison`. */
  marks: PdfMark[] | { comparison: string; side: Side }
  resultPath: string
}

export async function runAnnotation({ path, marks, resultPath }: AnnotationExport): Promise<void> {
  const found = Array.isArray(marks) ? marks : differenceMarks(readWholeResult(marks.comparison), marks.side)
  await writeFile(resultPath, await annotatePdf(await readFile(path), found))
}
