import { SHARE_STATUS_INVALID } from '@/session/api/codes'
import { ENDED_SHARE_ERROR_TYPES } from '@/session/errors/errorMessageMap'
import { toErrorBody } from '@/session/errors/formatResponseErrorMessage'

/** Whether a call has failed because there is no such share, or no longer. */
export function hasEnded(failure: unknown): boolean {
  const { type } = toErrorBody(failure)
  return type === SHARE_STATUS_INVALID || ENDED_SHARE_ERROR_TYPES.includes(type)
}
