import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { type Response, Router } from 'express'
import { ApiError } from '../base/ApiError'
import { htmlPathOf, isWord, renderModeOf, revisionPathOf } from '../documents/documentFormat'
import { sendMade, sendStored } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import type { ComparisonStore } from '../storage/ComparisonStore'
import type { StoredComparison } from '../storage/StoredComparison'
import { isSameSecret } from '../storage/secrets'

/** What a comparison's record gives its readers for the address of the revision file. It does not replace their session. */
export const tokenOf = ({ uuid }: StoredComparison) => createHash('sha256').update(uuid).digest('hex').slice(0, 32)

export function sendHtml(
  response: Response,
  comparisons: ComparisonStore,
  comparison: StoredComparison,
  file: string,
): void {
  const { name, path } = comparisons.file(file, comparison)
  if (renderModeOf(name) !== 'html') throw new ApiError(409, `“${name}”不能显示为 HTML`)
  comparisons.requireResult(comparison)
  sendStored(response, htmlPathOf(path), 'html')
}

/** What only Word documents and workbooks have. */
export function officeCalls({ comparisons }: ServiceContext): Router {
  return Router()
    .get('/compares/:id/files/:file/download_html', ({ params }, response) =>
      sendHtml(response, comparisons, response.locals.access.comparison(params.id), params.file),
    )
    .get('/compares/:id/revision-file', async ({ params, query }, response) => {
      const comparison = response.locals.access.comparison(params.id)
      if (!isSameSecret(String(query.token ?? ''), tokenOf(comparison))) throw new ApiError(400, '修订文档的地址无效')
      if (!isWord(comparison.name1) || !isWord(comparison.name2))
        throw new ApiError(409, '只有两份 Word 文档的比对才有修订文档')
      comparisons.requireResult(comparison)
      const { revisionFile } = await import('../exports/revisionFile')
      const revision = JSON.parse(await readFile(revisionPathOf(comparisons.filePath(comparison, 1)), 'utf8'))
      const bytes = await revisionFile(revision, new Date(1000 * (comparison.finished_utc ?? 0)))
      sendMade(response, `${comparison.id}-revision.docx`, bytes)
    })
}
