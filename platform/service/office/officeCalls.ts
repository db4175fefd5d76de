import { createHash } from 'node:crypto'
import { type Response, Router } from 'express'
import { ApiError } from '../base/ApiError'
import { htmlPathOf, renderModeOf } from '../documents/documentFormat'
import { sendStored } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import type { ComparisonStore } from '../storage/ComparisonStore'
import type { StoredComparison } from '../storage/StoredComparison'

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
  return Router().get('/compares/:id/files/:file/download_html', ({ params }, response) =>
    sendHtml(response, comparisons, response.locals.access.comparison(params.id), params.file),
  )
}
