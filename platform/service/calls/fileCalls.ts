import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs'
import { join, posix } from 'node:path'
import { finished } from 'node:stream'
import { type Response, Router } from 'express'
import { asPdf } from '../documents/documentFormat'
import type { PdfMark } from '../exports/annotatePdf'
import { commentMarks, differenceMarks } from '../exports/pdfMarks'
import { answer, attachAs, sendStored } from '../http/answer'
import { runAside } from '../queue/runAside'
import type { ServiceContext } from '../ServiceContext'
import type { StoredFile } from '../storage/ComparisonStore'
import { FileComments } from '../storage/FileComments'

export function fileCalls({ comparisons, workerBundle }: ServiceContext): Router {
  async function sendAnnotated(response: Response, { name, path }: StoredFile, suffix: string, marks: PdfMark[]) {
    const resultPath = join(comparisons.incoming, randomUUID())
    const lifetime = new AbortController()
    finished(response, () => {
      lifetime.abort()
      // what cannot be removed now is at the next start
      rm(resultPath, { force: true }, () => {})
    })
    await runAside('annotation', { path, marks, resultPath }, { workerBundle, lifetime: lifetime.signal })
    sendStored(attachAs(response, `${posix.parse(name).name}-${suffix}.pdf`), resultPath, 'pdf')
  }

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
