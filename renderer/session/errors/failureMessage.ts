import { t } from '@/base/i18n'
import { toErrorBody } from './formatResponseErrorMessage'

/** The text to show for whatever a failed call rejected with. */
export function failureMessage(failure: unknown, fallback = t('网络错误')): string {
  return (typeof failure === 'string' ? failure : toErrorBody(failure).message) || fallback
}
