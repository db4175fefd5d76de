import { readFile, writeFile } from 'node:fs/promises'
import { annotatePdf, type PdfMark } from './annotatePdf'

export async function runAnnotation(job: { path: string; marks: PdfMark[]; resultPath: string }): Promise<void> {
  await writeFile(job.resultPath, await annotatePdf(await readFile(job.path), job.marks))
}
