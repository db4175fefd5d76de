import type { Request, RequestHandler } from 'express'
import { Access } from '../Access'
import type { ServiceContext } from '../ServiceContext'
import { type Account, isExpired } from '../storage/Account'
import type { AccountStore } from '../storage/AccountStore'
import { digest, isSameSecret } from '../storage/secrets'
import { ApiError, ErrorType } from './ApiError'

export const SESSION_COOKIE = 'tavrelle_session'

/** The empty text without one. */
export const sessionOf = ({ headers }: Request) =>
  new RegExp(`(?:^|; *)${SESSION_COOKIE}=(\\w+)`).exec(headers.cookie ?? '')?.[1] ?? ''

/** Addresses that the page opens itself carry the token in their query. */
export const bearerOf = ({ headers, query }: Request) =>
  /^Bearer (\S+)$/.exec(headers.authorization ?? String(query.bearer_token))?.[1]

export const csrfTokenOf = (request: Request) => digest(`csrf ${sessionOf(request)}`)

export const accountExpired = () => new ApiError(401, '用户已到期', ErrorType.ACCOUNT_EXPIRED)

export function accountOfToken(accounts: AccountStore, token = ''): Account {
  const account = accounts.findByToken('access_token', token)
  if (!account) throw new ApiError(401, 'Access Token 无效', ErrorType.BAD_ACCESS_TOKEN)
  return account
}

export function accountOfSession(accounts: AccountStore, request: Request): Account {
  const account = accounts.findBySession(sessionOf(request))
  if (!account) throw new ApiError(401, '用户未登录', ErrorType.NOT_SIGNED_IN)
  return account
}

/**
 * Lets a request pass that has an access token, or a session and, when it changes something, its CSRF token.
 * The calls behind it find its user's rights in `response.locals.access`.
 */
export function requireUser(context: ServiceContext): RequestHandler {
  const { accounts, config } = context
  return (request, response, next) => {
    const bearer = bearerOf(request)
    const account = bearer ? accountOfToken(accounts, bearer) : accountOfSession(accounts, request)
    if (isExpired(account)) throw accountExpired()
    const needsToken = !bearer && config.enable_csrf_token && !['GET', 'HEAD'].includes(request.method)
    if (needsToken && !isSameSecret(request.get('X-CSRF-Token') ?? '', csrfTokenOf(request))) {
      throw new ApiError(403, 'CSRF Token 无效', ErrorType.BAD_CSRF_TOKEN)
    }
    response.locals.access = new Access(account, context)
    next()
  }
}
