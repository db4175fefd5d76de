import { isRecord } from '@/base/values/isRecord'
import { NOT_SIGNED_IN_ERROR_TYPE } from './errorMessageMap'

/**
 * Whether the server refuses a call to its sender, who has no session or not the right. Any other failure says nothing
 * about them.
 */
export function isRefused(failure: unknown): boolean {
  return isRecord(failure) && (failure.isRefused === true || failure.type === NOT_SIGNED_IN_ERROR_TYPE)
}
