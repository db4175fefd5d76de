import { t } from '@/base/i18n'
import { DiffStatus } from '@/session/api/DiffStatus'
import { reportOutcome } from '@/session/errors/reportOutcome'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

export type ReAnalysisMark = Pick<CompareRecord, 're_parsing'> | Pick<CompareRecord, 'status'>

/** Marks a row while its re-analysis is being started, and tells the user how that went. True when it began. */
export async function requestReAnalysis(
  send: () => Promise<unknown>,
  markRow: (mark: ReAnalysisMark) => void,
): Promise<boolean> {
  markRow({ re_parsing: true })
  const isBegun = await reportOutcome(send(), t('已开始重新解析'), t('重新解析失败'))
  // The load that follows may fail, and a list goes on looking only at rows that are in progress.
  markRow(isBegun ? { status: DiffStatus.CREATE } : { re_parsing: false })
  return isBegun
}
