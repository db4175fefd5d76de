import { isRecord } from '@/base/values/isRecord'
import { REFUSED_SENDER_ERROR_TYPES } from './errorMessageMap'

/**
 * Whether the server refuses a call to its sender, who has no session or not the right. Any other failure says nothing
 * about them.
 */
export function isRefused(failure: unknown): boolean {
  return isRecord(failure) && (failure.isRefused === true || REFUSED_SENDER_ERROR_TYPES.includes(failure.type))
}
