import { randomUUID, timingSafeEqual } from 'node:crypto'
import { type Request, type RequestHandler, type Response, Router } from 'express'
import { z } from 'zod'
import { ApiError, ErrorType } from '../http/ApiError'
import { answer, refuse } from '../http/answer'
import type { ServiceContext } from '../ServiceContext'
import { digest } from '../storage/AccountStore'

const COOKIE = 'tavrelle_session'
const SESSION_MS = 30 * 24 * 3600 * 1000
const QR_CODE_MS = 60_000

/** The maker's CRM service lies beside the API. Here its sign-on accepts everybody and opens nothing. */
export const CRM_SIGN_ON_PATH = '/crm/api/v1/sign-on'

const sessionOf = ({ headers }: Request) => new RegExp(`(?:^|; *)${COOKIE}=(\\w+)`).exec(headers.cookie ?? '')?.[1]

/** Addresses that the page opens itself carry the token in their query. */
const bearerOf = ({ headers, query }: Request) =>
  /^Bearer (\S+)$/.exec(headers.authorization ?? String(query.bearer_token))?.[1]

const csrfTokenOf = (request: Request) => digest(`csrf ${sessionOf(request)}`)

export const isSameSecret = (a: string, b: string) => timingSafeEqual(Buffer.from(digest(a)), Buffer.from(digest(b)))

/** Lets a request pass that has an access token, or a session and, when it changes something, its CSRF token. */
export function requireUser({ accounts, config }: ServiceContext): RequestHandler {
  return (request, _response, next) => {
    const bearer = bearerOf(request)
    if (bearer) {
      if (accounts.holds('access', bearer)) return next()
      throw new ApiError(401, 'Access Token 无效', ErrorType.BAD_ACCESS_TOKEN)
    }
    if (!accounts.holds('session', sessionOf(request))) throw new ApiError(401, '用户未登录', ErrorType.NOT_SIGNED_IN)
    const needsToken = config.enable_csrf_token && !['GET', 'HEAD'].includes(request.method)
    if (needsToken && !isSameSecret(request.get('X-CSRF-Token') ?? '', csrfTokenOf(request))) {
      throw new ApiError(403, 'CSRF Token 无效', ErrorType.BAD_CSRF_TOKEN)
    }
    next()
  }
}

/** The calls that lead to a session, and so need none. */
export function signInCalls({ accounts, account, config, scanDelay, log }: ServiceContext): Router {
  /** When each QR code that is still valid was made. */
  const codes = new Map<string, number>()

  function signIn(response: Response) {
    response.cookie(COOKIE, accounts.issue('session'), { httpOnly: true, sameSite: 'lax', maxAge: SESSION_MS })
    return answer(response, {})
  }

  function signInByToken(token: string | undefined, response: Response) {
    if (!accounts.holds('access', token)) throw new ApiError(401, 'Access Token 无效', ErrorType.BAD_ACCESS_TOKEN)
    return signIn(response)
  }

  return Router()
    .get('/config', (_request, response) => answer(response, config))
    .get('/csrf_token', (request, response) => answer(response, { csrf_token: csrfTokenOf(request) }))
    .post('/login', ({ body }, response) => {
      const { name, password } = z.object({ name: z.string(), password: z.string() }).parse(body)
      if (name === account.name && isSameSecret(password, account.password)) return signIn(response)
      throw new ApiError(400, '用户名或密码错误', ErrorType.WRONG_PASSWORD)
    })
    .post('/jwt-token/login', (request, response) => signInByToken(bearerOf(request), response))
    .post('/token-login', ({ body }, response) => signInByToken(z.string().parse(body.token), response))
    .post('/logout', (request, response) => {
      const session = sessionOf(request)
      if (session) accounts.revoke(session)
      return answer(response.clearCookie(COOKIE))
    })
    .get('/subscribe-login-qrcode', async (_request, response) => {
      const { toDataURL } = await import('qrcode')
      const id = randomUUID()
      codes.set(id, Date.now())
      setTimeout(() => codes.delete(id), QR_CODE_MS).unref()
      return answer(response, { query_id: id, qrcode: await toDataURL(`tavrelle:${id}`, { width: 430, margin: 1 }) })
    })
    .get('/check-login', ({ query }, response) => {
      const id = String(query.query_id)
      const made = codes.get(id)
      if (made === undefined || Date.now() - made < scanDelay) return refuse(response, '等待扫码')
      codes.delete(id)
      log('The QR code counts as scanned: the local user is signed in.')
      return signIn(response)
    })
}

export function accountCalls({ accounts, user }: ServiceContext): Router {
  const tokens = () => ({
    access_token: accounts.issue('access'),
    refresh_token: accounts.issue('refresh'),
    expires_at: null,
  })

  return Router()
    .get('/user/info', (_request, response) => answer(response, { show_service_agreement: !accounts.agreed, ...user }))
    .post('/user/service-agreement', (_request, response) => {
      accounts.agree()
      return answer(response)
    })
    .get('/crm-login', (_request, response) => answer(response, { url: CRM_SIGN_ON_PATH }))
    .get('/token', (_request, response) => answer(response, tokens()))
    .post('/refresh-token', ({ body }, response) => {
      const token = z.string().parse(body.refresh_token)
      if (!accounts.holds('refresh', token)) throw new ApiError(400, 'Refresh Token 无效', ErrorType.BAD_REFRESH_TOKEN)
      accounts.revoke(token)
      return answer(response, tokens())
    })
}
