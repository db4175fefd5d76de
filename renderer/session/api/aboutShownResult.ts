import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { NO_RESULT_ERROR_TYPE } from '../errors/errorMessageMap'
import { toErrorBody } from '../errors/formatResponseErrorMessage'

/**
 * For a request that names parts of the shown result by their ids. When the comparison has been run again since that
 * was loaded, the server refuses them, and the page loads what there is now, unless it shows another result by then.
 * `askedAt` is when the user asked for it, as `performance.now()` gives it.
 */
export async function aboutShownResult<Answer>(request: Promise<Answer>, askedAt = performance.now()): Promise<Answer> {
  try {
    return await request
  } catch (failure) {
    if (toErrorBody(failure).type !== NO_RESULT_ERROR_TYPE) throw failure
    // once the caller has told the user, for its part of the page may go
    setTimeout(() => EventBus.emit('result-outdated', askedAt))
    throw { message: t('比对已重新解析，请查看最新结果') }
  }
}
