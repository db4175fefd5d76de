import { notification } from '@/base/notices/notification'
import { sessionState } from '../sessionLinks'
import { isStillUser } from './isStillUser'
import { showFailure } from './showFailure'

/**
 * Tells the user that a change was made, or why it was not; `failure` says so where the server gives no reason. Whoever
 * has signed in meanwhile hears nothing. True when it was made.
 */
export async function reportOutcome(change: Promise<unknown>, success: string, failure?: string): Promise<boolean> {
  const { id } = sessionState().userInfo
  try {
    await change
  } catch (reason) {
    if (isStillUser(id)) showFailure(reason, failure)
    return false
  }
  if (isStillUser(id)) notification.success(success)
  return true
}
