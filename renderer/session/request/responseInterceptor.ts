import { t } from '@/base/i18n'
import { isRecord } from '@/base/values/isRecord'
import { isEdition } from '../edition'
import { sessionState } from '../sessionLinks'
import { leavePage } from '../signIn/leavePage'
import { contentType, decodeBody } from './decodeBody'
import type { Answer } from './types'

/** What a request with a status from 200 to 299 settles with. */
export async function responseInterceptor(answer: Answer): Promise<unknown> {
  const isWebPage = contentType(answer).startsWith('text/html')
  // A Word document or a workbook comes as HTML, whose reader knows it from a gateway's page.
  const wantsBytes = answer.config.responseType === 'arraybuffer'
  // This customer's gateway answers an expired session with its own web page.
  if (isEdition('GRONVA') && answer.status === 200 && isWebPage && !wantsBytes) {
    leavePage(sessionState().config.eip_login_url || '/')
    return undefined
  }
  if (answer.status === 204) return null
  if (answer.config.responseType === 'blob') return answer

  const body = await decodeBody(answer)
  if (isRecord(body) && body.status === 'error') throw body
  // A gateway or a guest network has answered in the server's place, so the call never arrived.
  if (isWebPage && !wantsBytes && body instanceof Uint8Array && body.length > 0) throw { message: t('网络错误') }
  return body
}
