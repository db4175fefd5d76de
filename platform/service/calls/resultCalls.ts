import { posix } from 'node:path'
import { type Response, Router } from 'express'
import { answer } from '../http/answer'
import { tokenOf } from '../office/officeCalls'
import type { ServiceContext } from '../ServiceContext'
import { DiffIds, resultViews } from './resultViews'

export function resultCalls(context: ServiceContext): Router {
  const { comparisons, sendExport } = context
  const views = (response: Response, id: string) => resultViews(context, response.locals.access.comparison(id))

  return Router()
    .get('/compares/:id', ({ params, query }, response) => {
      const info = views(response, params.id).info(query.reverse === 'true')
      return answer(response, { ...info, token: tokenOf(response.locals.access.comparison(params.id)) })
    })
    .get('/compares/:id/data', ({ params }, response) => answer(response, views(response, params.id).data()))
    .post('/compares/:id/contexts', ({ params, body }, response) =>
      answer(response, views(response, params.id).contexts(body)),
    )
    .get('/compares/:id/files/:file/syllabus', ({ params }, response) =>
      answer(response, views(response, params.id).syllabus(params.file)),
    )
    .get('/compares/:id/excel', async ({ params }, response) => {
      const comparison = response.locals.access.comparison(params.id)
      comparisons.requireResult(comparison)
      const path = comparisons.resultPath(comparison)
      const { id, name1 = '', name2 = '' } = comparison
      // a folder gives many such tables
      const name = `${posix.parse(name1).name}-比对结果-${id}.xlsx`
      await sendExport(response, name, 'differenceTable', (resultPath) => ({ path, names: [name1, name2], resultPath }))
      comparisons.countExport(comparison, 'excel')
    })
    .get('/compare/:id/disregard', ({ params }, response) =>
      answer(response, response.locals.access.comparison(params.id).ignoredDiffs ?? []),
    )
    .put('/compare/:id/disregard', ({ params, body }, response) => {
      const comparison = response.locals.access.comparison(params.id, 'change')
      const { diff_ids } = DiffIds.parse(body)
      comparisons.requireLatestResult(comparison, diff_ids)
      comparisons.update(comparison, { ignoredDiffs: diff_ids })
      return answer(response)
    })
}
