import { notification } from '@/base/notices/notification'
import { showFailure } from './showFailure'

/** Tells the user that a change was made, or why it was not. True when it was. */
export async function reportOutcome(change: Promise<unknown>, success: string): Promise<boolean> {
  try {
    await change
  } catch (failure) {
    showFailure(failure)
    return false
  }
  notification.success(success)
  return true
}
