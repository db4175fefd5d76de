import { type Response, Router } from 'express'
import { z } from 'zod'
import { managedAccount } from '../administration/managedAccount'
import { ApiError, ErrorType } from '../base/ApiError'
import { answer } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { type Account, mayHaveTokens, type TokenPair, tokenExpiry } from '../storage/Account'

const Refresh = z.object({ refresh_token: z.string(), generate_refresh_token: z.boolean().default(false) })

function answerPair(response: Response, account: Account, pair: TokenPair) {
  const { access_token, refresh_token } = pair
  answer(response, { access_token, refresh_token, expires_at: tokenExpiry(account, pair) })
}

/** A user's own pair of API tokens, and anybody's for an administrator. */
export function tokenCalls({ accounts }: ServiceContext): Router {
  return Router().get('/token', ({ query }, response) => {
    const { access } = response.locals
    const { uid = access.account.id } = z.object({ uid: z.coerce.number().optional() }).parse(query)
    if (uid !== access.account.id) access.requireAdmin()
    const account = managedAccount(accounts, uid)
    if (!mayHaveTokens(account)) throw new ApiError(409, '该用户没有开通 API 接口')
    answerPair(response, account, account.tokens ?? accounts.renewTokens(account))
  })
}

/** Renews a pair of tokens. It needs no session: whoever asks may have nothing left but the refresh token. */
export function tokenRefreshCall({ accounts }: ServiceContext): Router {
  return Router().post('/refresh-token', ({ body }, response) => {
    const { refresh_token, generate_refresh_token } = Refresh.parse(body)
    const account = accounts.findByToken('refresh_token', refresh_token)
    if (!account) throw new ApiError(400, 'Refresh Token 无效', ErrorType.BAD_REFRESH_TOKEN)
    answerPair(response, account, accounts.renewTokens(account, generate_refresh_token ? undefined : refresh_token))
  })
}
