import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { DiffStatus } from '@/session/api/DiffStatus'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

export type ReAnalysisMark = Pick<CompareRecord, 're_parsing'> | Pick<CompareRecord, 'status'>

/** Marks a row while its re-analysis is being started, and tells the user how that went. True when it began. */
export async function requestReAnalysis(
  send: () => Promise<unknown>,
  markRow: (mark: ReAnalysisMark) => void,
): Promise<boolean> {
  markRow({ re_parsing: true })
  try {
    await send()
    // The load that follows may fail, and a list goes on looking only at rows that are in progress.
    markRow({ status: DiffStatus.CREATE })
    notification.success(t('已开始重新解析'))
    return true
  } catch (failure) {
    showFailure(failure, t('重新解析失败'))
    markRow({ re_parsing: false })
    return false
  }
}
