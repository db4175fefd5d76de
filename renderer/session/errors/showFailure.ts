import { notification } from '@/base/notices/notification'
import { FormerSessionFailure } from './FormerSessionFailure'
import { failureMessage } from './failureMessage'

/** Tells the user in a toast why a call failed. Gives the text, for a screen that keeps it in sight. */
export function showFailure(failure: unknown, fallback?: string): string {
  const message = failureMessage(failure, fallback)
  if (!(failure instanceof FormerSessionFailure)) notification.error(message)
  return message
}
