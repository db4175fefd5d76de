import { randomBytes } from 'node:crypto'
import { Router } from 'express'
import { z } from 'zod'
import { ApiError, ErrorType } from '../base/ApiError'
import { asPdf, renderModesOf } from '../documents/documentFormat'
import { answer, refuse, sendStored } from '../http/answer'
import { sendHtml } from '../office/officeCalls'
import type { ServiceContext } from '../ServiceContext'
import type { ComparisonStore } from '../storage/ComparisonStore'
import { NO_PARENT, nowInSeconds, type Share } from '../storage/StoredComparison'
import { isSameSecret } from '../storage/secrets'
import { textViews } from '../text/textViews'
import { resultViews } from './resultViews'

/** Owner and visitor use the same paths. This prefix tells a share's key from a comparison's number or uuid. */
const KEY_PREFIX = 'k_'
const FOR_EVER = -1
const DAY = 24 * 3600

/** The types with which the password check of the landing page refuses. */
const Refusal = { WRONG_PASSWORD: 1, INVALID: 2 }

const Settings = z
  .object({
    expire: z.coerce.number().refine((days) => days === FOR_EVER || (days >= 1 && days <= 365)),
    enable_password: z.boolean(),
    password: z.string().default(''),
  })
  .refine(({ enable_password, password }) => !enable_password || password !== '')

const expiryIn = (days: number) => (days === FOR_EVER ? null : nowInSeconds() + days * DAY)
const isExpired = ({ expires_at }: Share) => expires_at !== null && expires_at <= nowInSeconds()
const withExpired = (share: Share) => ({ ...share, expired: isExpired(share) })

function opens(share: Share, body: { share_password?: unknown }) {
  return !share.enable_password || isSameSecret(String(body.share_password ?? ''), share.password)
}

function findShare(comparisons: ComparisonStore, key: string) {
  const comparison = comparisons.all().find(({ share }) => share?.share_key === key)
  if (!comparison?.share) throw new ApiError(404, '分享链接不存在', ErrorType.NO_SUCH_SHARE)
  return { comparison, share: comparison.share }
}

export function shareOwnerCalls({ comparisons }: ServiceContext): Router {
  return Router()
    .get('/share/:id', ({ params }, response) => {
      // the answer holds link and password, which only those who may share it are to know
      const { share } = response.locals.access.comparison(params.id, 'change')
      return answer(response, share ? withExpired(share) : {})
    })
    .post('/share/:id', ({ params }, response) => {
      const comparison = response.locals.access.comparison(params.id, 'change')
      if (comparison.parent !== NO_PARENT) {
        throw new ApiError(400, '不能分享文件夹中的子任务', ErrorType.SHARE_OF_FOLDER_PAIR)
      }
      const share = comparison.share ?? {
        share_key: KEY_PREFIX + randomBytes(12).toString('hex'),
        enable_password: false,
        password: '',
        expire: 1,
        expires_at: expiryIn(1),
      }
      comparisons.update(comparison, { share })
      return answer(response, withExpired(share))
    })
    .put('/share/:key/status', ({ params, body }, response) => {
      const { comparison, share } = findShare(comparisons, params.key)
      response.locals.access.comparison(comparison.id, 'change')
      const settings = Settings.parse(body)
      comparisons.update(comparison, { share: { ...share, ...settings, expires_at: expiryIn(settings.expire) } })
      return answer(response)
    })
}

/** What anybody who has the link, and its password, may read. */
export function shareVisitorCalls(context: ServiceContext): Router {
  const { comparisons } = context

  function open(key: string, body: { share_password?: unknown }) {
    const { comparison, share } = findShare(comparisons, key)
    if (isExpired(share)) throw new ApiError(410, '分享链接已失效', ErrorType.SHARE_EXPIRED)
    if (!opens(share, body)) throw new ApiError(400, '分享密码错误', ErrorType.WRONG_SHARE_PASSWORD)
    return { comparison, ...resultViews(context, comparison), ...textViews(context, comparison) }
  }

  return Router()
    .get('/share/:key/status', ({ params }, response) => {
      const { comparison, share } = findShare(comparisons, params.key)
      const modes = { ...renderModesOf(comparison), config: {} }
      return answer(response, { enable_password: share.enable_password, expired: isExpired(share), ...modes })
    })
    .post('/share/:key/status', ({ params, body }, response) => {
      const { share } = findShare(comparisons, params.key)
      if (isExpired(share)) return refuse(response, '分享链接已失效', Refusal.INVALID)
      return opens(share, body) ? answer(response) : refuse(response, '分享密码错误', Refusal.WRONG_PASSWORD)
    })
    .post('/share/:key', ({ params, body }, response, next) =>
      params.key.startsWith(KEY_PREFIX) ? answer(response, open(params.key, body).info()) : next(),
    )
    .post('/share/:key/data', ({ params, body }, response) => answer(response, open(params.key, body).data()))
    .post('/share/:key/contexts', ({ params, body }, response) =>
      answer(response, open(params.key, body).contexts(body)),
    )
    .post('/share/:key/files/:file/syllabus', ({ params, body }, response) =>
      answer(response, open(params.key, body).syllabus(params.file)),
    )
    .post('/share/:key/files/:file/search', async ({ params, body }, response) =>
      answer(response, await open(params.key, body).search(params.file, body)),
    )
    .post('/share/:key/files/:file/pdf', ({ params, body }, response) => {
      const { comparison } = open(params.key, body)
      sendStored(response, asPdf(comparisons.file(params.file, comparison)).path, 'pdf')
    })
    .post('/share/:key/files/:file/html', ({ params, body }, response) =>
      sendHtml(response, comparisons, open(params.key, body).comparison, params.file),
    )
}
