import { notification } from '@/base/notices/notification'
import { failureMessage } from './failureMessage'

/** Tells the user that a change was made, or why it was not. True when it was. */
export async function reportOutcome(change: Promise<unknown>, success: string): Promise<boolean> {
  try {
    await change
  } catch (failure) {
    notification.error(failureMessage(failure))
    return false
  }
  notification.success(success)
  return true
}
