import type { Request, RequestHandler } from 'express'
import { ApiError, ErrorType } from '../base/ApiError'
import type { ServiceContext } from '../ServiceContext'
import { type Account, isExpired, tokenExpiry } from '../storage/Account'
import type { AccountStore } from '../storage/AccountStore'
import { nowInSeconds } from '../storage/StoredComparison'
import { digest, isSameSecret } from '../storage/secrets'
import { Access } from './Access'
import { opensCall } from './tokenEndpoints'

export const SESSION_COOKIE = 'tavrelle_session'

/** The value of the session's cookie; the empty text without one. */
export const sessionOf = ({ headers }: Request) =>
  new RegExp(`(?:^|; *)${SESSION_COOKIE}=(\\w+)`).exec(headers.cookie ?? '')?.[1] ?? ''

/** A request's access token. Addresses that the page opens itself carry it in their query. */
const bearerOf = ({ headers, query }: Request) =>
  /^Bearer (\S+)$/.exec(headers.authorization ?? String(query.bearer_token))?.[1]

/** What the requests of one caller share: the access token, or else the session. */
export const callerOf = (request: Request) => bearerOf(request) ?? sessionOf(request)

export const csrfTokenOf = (request: Request) => digest(`csrf ${sessionOf(request)}`)

export const accountExpired = () => new ApiError(401, '用户已到期', ErrorType.ACCOUNT_EXPIRED)

/** Whose access token it is. One that is limited to some endpoints cannot be exchanged for a session either. */
export function accountOfToken(accounts: AccountStore, request: Request, token = bearerOf(request) ?? ''): Account {
  const account = accounts.findByToken('access_token', token)
  if (!account?.tokens) throw new ApiError(401, 'Access Token 无效', ErrorType.BAD_ACCESS_TOKEN)
  const expiry = tokenExpiry(account, account.tokens)
  if (expiry !== null && expiry <= nowInSeconds()) {
    throw new ApiError(401, 'Access Token 已过期', ErrorType.ACCESS_TOKEN_EXPIRED)
  }
  if (!opensCall(account.profile.config?.api_token_allow_endpoints ?? [], `${request.method} ${request.path}`)) {
    throw new ApiError(403, 'Access Token 权限不足', ErrorType.ACCESS_TOKEN_TOO_WEAK)
  }
  return account
}

export function accountOfSession(accounts: AccountStore, request: Request): Account {
  const account = accounts.findBySession(sessionOf(request))
  if (!account) throw new ApiError(401, '用户未登录', ErrorType.NOT_SIGNED_IN)
  return account
}

/** For an answer that goes on: whether the session or token that it was asked with has not been ended since. */
export function isStillSignedIn(accounts: AccountStore, request: Request): boolean {
  const bearer = bearerOf(request)
  const account = bearer ? accounts.findByToken('access_token', bearer) : accounts.findBySession(sessionOf(request))
  return account !== undefined && !isExpired(account)
}

/**
 * Lets a request pass that has an access token, or a session and, when it changes something, its CSRF token.
 * The calls behind it find its user's rights in `response.locals.access`.
 */
export function requireUser(context: ServiceContext): RequestHandler {
  const { accounts, config } = context
  return (request, response, next) => {
    const bearer = bearerOf(request)
    const account = bearer ? accountOfToken(accounts, request) : accountOfSession(accounts, request)
    if (isExpired(account)) throw accountExpired()
    const needsToken = !bearer && config.enable_csrf_token && !['GET', 'HEAD'].includes(request.method)
    if (needsToken && !isSameSecret(request.get('X-CSRF-Token') ?? '', csrfTokenOf(request))) {
      throw new ApiError(403, 'CSRF Token 无效', ErrorType.BAD_CSRF_TOKEN)
    }
    response.locals.access = new Access(account, context)
    next()
  }
}

/** Lets only administrators on to the calls that are mounted behind it. */
export const requireAdmin: RequestHandler = (_request, response, next) => {
  response.locals.access.requireAdmin()
  next()
}
