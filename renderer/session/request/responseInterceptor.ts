import { t } from '@/base/i18n'
import { isRecord } from '@/base/values/isRecord'
import { isEdition } from '../edition'
import { sessionLinks, sessionState } from '../sessionLinks'
import { leavePage } from '../signIn/leavePage'
import { contentType, decodeBody } from './decodeBody'
import type { Answer } from './types'

/** What a request with a status from 200 to 299 settles with. */
export async function responseInterceptor(answer: Answer): Promise<unknown> {
  const isWebPage = contentType(answer).startsWith('text/html')
  // A Word document or a workbook comes as HTML, whose reader knows it from a gateway's page.
  const wantsBytes = answer.config.responseType === 'arraybuffer'
  // This customer's gateway answers an expired session with its own web page: the call never arrived.
  if (isEdition('GRONVA') && answer.status === 200 && isWebPage && !wantsBytes) {
    // uploads end with the session, and would otherwise keep the page from leaving
    sessionLinks().store.commit('SET_ISLOGIN', false)
    leavePage(sessionState().config.eip_login_url || '/')
    throw { isRefused: true, message: t('会话已过期，请重新登录') }
  }
  if (answer.status === 204) return null
  if (answer.config.responseType === 'blob') return answer

  const body = await decodeBody(answer)
  if (isRecord(body) && body.status === 'error') throw body
  // A gateway or a guest network has answered in the server's place, so the call never arrived.
  if (isWebPage && !wantsBytes && body instanceof Uint8Array && body.length > 0) throw { message: t('网络错误') }
  return body
}
