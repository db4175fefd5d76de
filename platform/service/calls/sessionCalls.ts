import { randomUUID } from 'node:crypto'
import { type Response, Router } from 'express'
import { z } from 'zod'
import { USER_STATUS } from '@/session/api/codes'
import { ApiError, ErrorType } from '../base/ApiError'
import { answer, refuse } from '../http/answer'
import { accountExpired, accountOfToken, csrfTokenOf, SESSION_COOKIE, sessionOf } from '../http/requireUser'
import type { ServiceContext } from '../ServiceContext'
import { type Account, isExpired, LOCAL_ID, SESSION_LIFETIME } from '../storage/Account'
import { matchesHash } from '../storage/secrets'
import { CRM_SIGN_ON_PATH } from '../widgets/makerServers'

const QR_CODE_MS = 60_000

/** Why an account may not sign in, if so. */
function refusalOf(account: Account): ApiError | undefined {
  if (account.status === USER_STATUS.DISABLED) return new ApiError(400, '用户已禁用', ErrorType.ACCOUNT_DISABLED)
  return isExpired(account) ? accountExpired() : undefined
}

/** The calls that lead to a session, and so need none. */
export function signInCalls({ accounts, config, scanAs, scanDelay, log }: ServiceContext): Router {
  /** When each QR code that is still valid was made. */
  const codes = new Map<string, number>()

  function signIn(account: Account, response: Response) {
    const refusal = refusalOf(account)
    if (refusal) throw refusal
    response.cookie(SESSION_COOKIE, accounts.openSession(account), {
      httpOnly: true,
      sameSite: 'lax',
      maxAge: 1000 * SESSION_LIFETIME,
    })
    return answer(response, {})
  }

  return Router()
    .get('/config', (_request, response) => answer(response, config))
    .get('/csrf_token', (request, response) => answer(response, { csrf_token: csrfTokenOf(request) }))
    .post('/login', ({ body }, response) => {
      const { name, password } = z.object({ name: z.string(), password: z.string() }).parse(body)
      const account = accounts.findByName(name)
      if (matchesHash(password, account?.passwordHash) && account) return signIn(account, response)
      throw new ApiError(400, '用户名或密码错误', ErrorType.WRONG_PASSWORD)
    })
    .post('/jwt-token/login', (request, response) => signIn(accountOfToken(accounts, request), response))
    .post('/token-login', (request, response) =>
      signIn(accountOfToken(accounts, request, z.string().parse(request.body.token)), response),
    )
    .post('/logout', (request, response) => {
      accounts.closeSession(sessionOf(request))
      return answer(response.clearCookie(SESSION_COOKIE))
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
      const account = scanAs === undefined ? accounts.find(LOCAL_ID) : accounts.findByName(scanAs)
      if (!account || refusalOf(account)) throw new ApiError(403, '权限访问限制')
      log(`The QR code counts as scanned: "${account.profile.origin_id}" is signed in.`)
      return signIn(account, response)
    })
}

export function accountCalls({ accounts }: ServiceContext): Router {
  return Router()
    .get('/user/info', (_request, response) => {
      const { id, agreed, profile } = response.locals.access.account
      return answer(response, { id, user_id: id, show_service_agreement: !agreed, ...profile })
    })
    .post('/user/service-agreement', (_request, response) => {
      accounts.update(response.locals.access.account, { agreed: true })
      return answer(response)
    })
    .get('/crm-login', (_request, response) => answer(response, { url: CRM_SIGN_ON_PATH }))
}
