import { type Response, Router } from 'express'
import { z } from 'zod'
import { ApiError } from '../base/ApiError'
import type { Purpose } from '../http/Access'
import { answer } from '../http/answer'
import { toRow } from '../lists/toRow'
import type { ServiceContext } from '../ServiceContext'
import { haveSameBytes } from '../storage/haveSameBytes'
import { Kind, Status, type StoredComparison } from '../storage/StoredComparison'

const Mark = z.object({ id: z.coerce.number(), type: z.enum(['correct', 'wrong']) })
const Push = z.object({ force: z.boolean().default(false) })

/** For those who tune the comparison: other runs on the same files, and marks on a result's mistakes. */
export function checkingCalls(context: ServiceContext): Router {
  const { comparisons } = context

  function judged({ locals: { access } }: Response, id: string, purpose?: Purpose) {
    access.requireAdmin()
    return access.comparison(id, purpose)
  }

  async function hasSameFiles(one: StoredComparison, other: StoredComparison) {
    const isSame = (file: 1 | 2) => haveSameBytes(comparisons.filePath(one, file), comparisons.filePath(other, file))
    return (await isSame(1)) && isSame(2)
  }

  return Router()
    .get('/compares/:id/same-file-compares', async ({ params }, response) => {
      const { access } = response.locals
      const asked = access.comparison(params.id)
      const isSameKind = ({ type, places }: StoredComparison) => type === Kind.PAIR && !places === !asked.places
      const finished = access.comparisons().filter((other) => other.status === Status.DONE && isSameKind(other))
      const isSame = await Promise.all(finished.map((other) => hasSameFiles(asked, other)))
      const rows = finished.filter((_, index) => isSame[index]).map((other) => toRow(context, other, access))
      return answer(
        response,
        rows.map((row) => ({ ...row, file1_id: row.file1, file2_id: row.file2 })),
      )
    })
    .get('/datasets/:id/feedback', ({ params }, response) =>
      answer(response, { wrong: judged(response, params.id).wrongDiffs ?? [] }),
    )
    .put('/datasets/:id/feedback', ({ params, body }, response) => {
      const comparison = judged(response, params.id, 'change')
      const { id, type } = Mark.parse(body)
      const { differences } = comparisons.result(comparison)
      comparisons.requireLatestResult(comparison, [id])
      if (!differences.some((difference) => difference.id === id)) throw new ApiError(404, '差异点不存在')
      const others = comparison.wrongDiffs?.filter((wrong) => wrong !== id) ?? []
      comparisons.update(comparison, { wrongDiffs: type === 'wrong' ? [...others, id] : others })
      return answer(response)
    })
    .post('/datasets/:id/feedback/push', ({ params, body }, response) => {
      const comparison = judged(response, params.id)
      context.datasets.push(comparison, comparison.wrongDiffs ?? [], Push.parse(body).force)
      return answer(response)
    })
}
