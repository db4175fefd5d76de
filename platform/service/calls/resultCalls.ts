import { Router } from 'express'
import { answer, attachAs } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { tokenOf } from './officeCalls'
import { DiffIds, resultViews } from './resultViews'

export function resultCalls(context: ServiceContext): Router {
  const { comparisons } = context
  const views = (id: string) => resultViews(context, comparisons.get(id))

  return Router()
    .get('/compares/:id', async ({ params, query }, response) => {
      const info = await views(params.id).info(query.reverse === 'true')
      return answer(response, { ...info, token: tokenOf(comparisons.get(params.id)) })
    })
    .get('/compares/:id/data', async ({ params }, response) => answer(response, await views(params.id).data()))
    .post('/compares/:id/contexts', async ({ params, body }, response) =>
      answer(response, await views(params.id).contexts(body)),
    )
    .get('/compares/:id/files/:file/syllabus', async ({ params }, response) =>
      answer(response, await views(params.id).syllabus(params.file)),
    )
    .get('/compares/:id/excel', async ({ params }, response) => {
      const comparison = comparisons.get(params.id)
      const { differenceTable } = await import('../exports/differenceTable')
      const table = await differenceTable(await comparisons.result(comparison))
      attachAs(response, `比对结果-${comparison.id}.xlsx`).type('xlsx').send(table)
    })
    .get('/compare/:id/disregard', ({ params }, response) =>
      answer(response, comparisons.get(params.id).ignoredDiffs ?? []),
    )
    .put('/compare/:id/disregard', ({ params, body }, response) => {
      comparisons.update(comparisons.get(params.id), { ignoredDiffs: DiffIds.parse(body).diff_ids })
      return answer(response)
    })
}
