import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { showFailure } from '@/session/errors/showFailure'

/** Marks a row while its re-analysis is being started, and tells the user how that went. True when it began. */
export async function requestReAnalysis(
  send: () => Promise<unknown>,
  markRow: (isReParsing: boolean) => void,
): Promise<boolean> {
  markRow(true)
  try {
    await send()
    notification.success(t('已开始重新解析'))
    return true
  } catch (failure) {
    showFailure(failure, t('重新解析失败'))
    markRow(false)
    return false
  }
}
