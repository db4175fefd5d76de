import { readFile } from 'node:fs/promises'
import { posix } from 'node:path'
import { type Response, Router } from 'express'
import { asPdf } from '../documents/documentFormat'
import type { PdfMark } from '../exports/annotatePdf'
import { commentMarks, differenceMarks } from '../exports/pdfMarks'
import { answer, attachAs, sendMade, sendStored } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import type { StoredFile } from '../storage/ComparisonStore'
import { FileComments } from '../storage/FileComments'

async function sendAnnotated(response: Response, { name, path }: StoredFile, suffix: string, marks: PdfMark[]) {
  const { annotatePdf } = await import('../exports/annotatePdf')
  const bytes = await annotatePdf(await readFile(path), marks)
  sendMade(response, `${posix.parse(name).name}-${suffix}.pdf`, bytes)
}

export function fileCalls({ comparisons }: ServiceContext): Router {
  async function markedFile({ locals: { access } }: Response, params: { id: string; file: string }) {
    const comparison = access.comparison(params.id)
    return { stored: asPdf(comparisons.file(params.file, comparison)), result: await comparisons.result(comparison) }
  }

  return Router()
    .get('/files/:file/download', ({ params }, response) => {
      const { name, path } = response.locals.access.file(params.file)
      sendStored(attachAs(response, posix.basename(name)), path)
    })
    .get('/files/:file/download_pdf', async ({ params, query }, response) => {
      const stored = asPdf(response.locals.access.file(params.file))
      if (query.with_annotate !== 'true') return sendStored(response, stored.path, 'pdf')
      const { access } = response.locals
      const { id } = typeof query.cmp_id === 'string' ? access.comparison(query.cmp_id) : stored.comparison
      const comments = await FileComments.of(stored, access.comparisons(), comparisons)
      return sendAnnotated(response, stored, '批注', commentMarks(comments.threads(id)))
    })
    .get('/diff/:id/file/:file/check-download-annotation', async ({ params }, response) => {
      await markedFile(response, params)
      return answer(response)
    })
    .get('/diff/:id/file/:file/download-annotation', async ({ params }, response) => {
      const { stored, result } = await markedFile(response, params)
      await sendAnnotated(response, stored, '比对结果', differenceMarks(result, stored.file === 1 ? 'left' : 'right'))
      comparisons.countExport(stored.comparison, 'annotations')
    })
}
