import { t } from '@/base/i18n'
import { toErrorBody } from './formatResponseErrorMessage'

/** The text to show for whatever a failed call rejected with. */
export function failureMessage(failure: unknown, fallback = t('网络错误')): string {
  // These come of reading an answer that is not what it should be, and speak to programmers.
  if (failure instanceof TypeError || failure instanceof SyntaxError) return fallback
  return (typeof failure === 'string' ? failure : toErrorBody(failure).message) || fallback
}
