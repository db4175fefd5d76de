import { notification } from '@/base/notices/notification'
import { sessionState } from '../sessionLinks'
import { showFailure } from './showFailure'

/**
 * Tells the user that a change was made, or why it was not; `failure` says so where the server gives no reason. Whoever
 * has signed in meanwhile hears nothing. True when it was made.
 */
export async function reportOutcome(change: Promise<unknown>, success: string, failure?: string): Promise<boolean> {
  const { id } = sessionState().userInfo
  // the visitor of a link has none yet, and may get one meanwhile
  const isUserHere = () => id === undefined || id === sessionState().userInfo.id
  try {
    await change
  } catch (reason) {
    if (isUserHere()) showFailure(reason, failure)
    return false
  }
  if (isUserHere()) notification.success(success)
  return true
}
