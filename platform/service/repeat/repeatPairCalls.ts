import { type Response, Router } from 'express'
import { range } from 'lodash-es'
import { z } from 'zod'
import { ApiError } from '../base/ApiError'
import type { Purpose } from '../http/Access'
import { answer, answerBare } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { companyRelation } from './companyRelation'
import { readPairResult } from './readPairResult'

const FindingKey = z.discriminatedUnion('type', [
  z.object({ type: z.literal('correlations'), index: z.int() }),
  z.object({ type: z.literal('recheck_relations'), index: z.int(), side: z.enum(['left', 'right']) }),
])

/** What a pair of a repeat check has that other comparisons have not. */
export function repeatPairCalls({ comparisons }: ServiceContext): Router {
  function findPair({ locals: { access } }: Response, id: string, purpose?: Purpose) {
    const pair = access.comparison(id, purpose)
    if (!pair.places) throw new ApiError(409, '此比对不属于查重项目')
    const read = () => {
      comparisons.requireResult(pair)
      return readPairResult(comparisons.resultPath(pair), pair)
    }
    return { pair, places: pair.places, read }
  }

  return Router()
    .get('/similarity/compares/:id/elements-index/data', ({ params }, response) => {
      const [left, right] = findPair(response, params.id).read().passageCounts
      answerBare(response, { left: range(left), right: range(right) })
    })
    .get('/similarity/compares/:id/recheck-data', ({ params }, response) =>
      answerBare(response, findPair(response, params.id).read().review),
    )
    .delete('/similarity/compares/:id/correlation', ({ params, body }, response) => {
      const { pair, read } = findPair(response, params.id, 'change')
      const key = FindingKey.parse(body)
      const { review } = read()
      comparisons.requireLatestResult(pair, [key.index])
      const findings = key.type === 'correlations' ? review.correlations : review.recheck_relations[key.side]
      if (!findings.some(({ index }) => index === key.index)) throw new ApiError(404, '该条数据不存在')
      comparisons.update(pair, { deletedFindings: [...(pair.deletedFindings ?? []), key.index] })
      return answer(response)
    })
    .get('/similarity/compares/:id/file-meta', ({ params }, response) => {
      const { pair, places } = findPair(response, params.id)
      const { documents } = response.locals.access.project(pair.parent).repeatCheck
      const [left, right] = places.map((place) => ({ ...documents[place].meta, file_name: documents[place].name }))
      return answer(response, { left, right })
    })
    .get('/similarity/compares/:id/company-relation', ({ params }, response) => {
      const relation = companyRelation(findPair(response, params.id).read())
      if (typeof relation === 'string') answerBare(response, { status: 'ok', data: {}, message: relation })
      else answer(response, relation)
    })
}
