import { Router } from 'express'
import { z } from 'zod'
import { answer } from '../http/answer'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'

const UserQuery = z.object({
  ...PAGING,
  search: z.string().default(''),
  exclude: z.coerce.string().default(''),
})

/** Sharing a comparison with other users of the server. */
export function userShareCalls({ comparisons, accounts }: ServiceContext): Router {
  const users = () =>
    accounts
      .all()
      .map(({ id, profile: { origin_id, nickname = '' } }) => ({ id, origin_id, nickname, shared_user: id }))

  return Router()
    .get('/user-share/users', ({ query }, response) => {
      const { search, exclude, ...paging } = UserQuery.parse(query)
      const found = users()
        .filter(({ id, origin_id }) => !exclude.split(',').some((name) => name === origin_id || name === String(id)))
        .filter(({ nickname, origin_id }) => holds(search, nickname, origin_id))
      return answer(response, pageOf(found, paging))
    })
    .get('/user-share/compares/:id', ({ params }, response) => {
      const { sharedWith = [] } = response.locals.access.comparison(params.id)
      return answer(
        response,
        users().filter(({ id }) => sharedWith.includes(id)),
      )
    })
    .put('/user-share/compares/:id', ({ params, body }, response) => {
      comparisons.update(response.locals.access.comparison(params.id, 'change'), {
        sharedWith: z.array(z.coerce.number()).parse(body.shared_users),
      })
      return answer(response)
    })
}
