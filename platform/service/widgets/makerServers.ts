/*
 * Mounts the widgets' two groups of routes under their base paths. A request has its body parsed
 * and passes `faults.apply`, then the session check, then the routes; what none of them answers
 * ends in `noSuchCall`. The session check leaves an `Access` in `response.locals`, from which the
 * order routes learn whose data they may show.
 */
import express, { type RequestHandler, Router } from 'express'
import { Access } from '../http/Access'
import { noSuchCall } from '../http/answerFailure'
import type { Faults } from '../http/Faults'
import { accountExpired, accountOfSession } from '../http/requireUser'
import type { ServiceContext } from '../ServiceContext'
import { isExpired } from '../storage/Account'
import { billingCalls } from './billingCalls'
import { crmCalls } from './crmCalls'
import { imageCall, imageUploadCall } from './crmImageCalls'

const CRM_BASE = '/crm/api/v1'
const BILLING_BASE = '/crm/api/v2'

export const CRM_SIGN_ON_PATH = `${CRM_BASE}/sign-on`

/** The servers behind the widgets, beside the API. They go by the session's cookie alone and encipher nothing. */
export function makerServers(context: ServiceContext, faults: Faults) {
  const requireSession: RequestHandler = (request, response, next) => {
    const account = accountOfSession(context.accounts, request)
    if (isExpired(account)) throw accountExpired()
    response.locals.access = new Access(account, context)
    next()
  }
  const read = [express.json({ limit: '1mb' }), faults.apply]
  // `imageCall` stands before `requireSession` so that pictures load without a cookie, while
  // uploading stands behind it. Moving either across the check changes who may call it.
  return Router()
    .use(CRM_BASE, read, imageCall(context), requireSession, imageUploadCall(context), crmCalls(context), noSuchCall)
    .use(BILLING_BASE, read, requireSession, billingCalls(context), noSuchCall)
}
