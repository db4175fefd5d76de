import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs'
import { join, posix } from 'node:path'
import { finished } from 'node:stream'
import { type Response, Router } from 'express'
import { ApiError } from '../base/ApiError'
import { asPdf, isWord, revisionPathOf } from '../documents/documentFormat'
import type { PdfMark } from '../exports/annotatePdf'
import { commentMarks, differenceMarks } from '../exports/pdfMarks'
import { answer, attachAs, sendStored } from '../http/answer'
import { tokenOf } from '../office/officeCalls'
import type { JobInput, JobKind } from '../queue/jobKinds'
import { runAside } from '../queue/runAside'
import type { ServiceContext } from '../ServiceContext'
import type { StoredFile } from '../storage/ComparisonStore'
import { FileComments } from '../storage/FileComments'
import { isSameSecret } from '../storage/secrets'

export function fileCalls({ comparisons, workerBundle }: ServiceContext): Router {
  /** Sends a file that a process of its own writes to `resultPath`: a large document takes many seconds. */
  async function sendWritten<Kind extends JobKind>(
    response: Response,
    name: string,
    kind: Kind,
    inputFor: (resultPath: string) => JobInput<Kind>,
  ) {
    const resultPath = join(comparisons.incoming, randomUUID())
    const lifetime = new AbortController()
    finished(response, () => {
      lifetime.abort()
      // what cannot be removed now is at the next start
      rm(resultPath, { force: true }, () => {})
    })
    await runAside(kind, inputFor(resultPath), { workerBundle, lifetime: lifetime.signal })
    sendStored(attachAs(response, name), resultPath, posix.extname(name))
  }

  function sendAnnotated(response: Response, { name, path }: StoredFile, suffix: string, marks: PdfMark[]) {
    const exportName = `${posix.parse(name).name}-${suffix}.pdf`
    return sendWritten(response, exportName, 'annotation', (resultPath) => ({ path, marks, resultPath }))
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
    .get('/compares/:id/revision-file', async ({ params, query }, response) => {
      const comparison = response.locals.access.comparison(params.id)
      if (!isSameSecret(String(query.token ?? ''), tokenOf(comparison))) throw new ApiError(400, '修订文档的地址无效')
      if (!isWord(comparison.name1) || !isWord(comparison.name2))
        throw new ApiError(409, '只有两份 Word 文档的比对才有修订文档')
      comparisons.requireResult(comparison)
      const name = `${comparison.id}-revision.docx`
      const path = revisionPathOf(comparisons.filePath(comparison, 1))
      const date = comparison.finished_utc ?? 0
      await sendWritten(response, name, 'revision', (resultPath) => ({ path, date, resultPath }))
    })
}
