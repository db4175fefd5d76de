import { posix } from 'node:path'
import { type Response, Router } from 'express'
import { ApiError } from '../base/ApiError'
import { asPdf, isWord, revisionPathOf } from '../documents/documentFormat'
import { commentMarks } from '../exports/pdfMarks'
import { answer, attachAs, sendStored } from '../http/answer'
import { tokenOf } from '../office/officeCalls'
import type { JobInput } from '../queue/jobKinds'
import type { ServiceContext } from '../ServiceContext'
import type { StoredFile } from '../storage/ComparisonStore'
import { FileComments } from '../storage/FileComments'
import { isSameSecret } from '../storage/secrets'

export function fileCalls({ comparisons, sendExport }: ServiceContext): Router {
  function sendAnnotated(
    response: Response,
    { name, path }: StoredFile,
    suffix: string,
    marks: JobInput<'annotation'>['marks'],
  ) {
    const exportName = `${posix.parse(name).name}-${suffix}.pdf`
    return sendExport(response, exportName, 'annotation', (resultPath) => ({ path, marks, resultPath }))
  }

  function markedFile({ locals: { access } }: Response, params: { id: string; file: string }) {
    const stored = asPdf(comparisons.file(params.file, access.comparison(params.id)))
    comparisons.requireResult(stored.comparison)
    return stored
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
    .get('/diff/:id/file/:file/check-download-annotation', ({ params }, response) => {
      markedFile(response, params)
      return answer(response)
    })
    .get('/diff/:id/file/:file/download-annotation', async ({ params }, response) => {
      const stored = markedFile(response, params)
      const side = stored.file === 1 ? 'left' : 'right'
      await sendAnnotated(response, stored, '比对结果', { comparison: comparisons.resultPath(stored.comparison), side })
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
      await sendExport(response, name, 'revision', (resultPath) => ({ path, date, resultPath }))
    })
}
