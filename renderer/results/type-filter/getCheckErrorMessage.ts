import { t } from '@/base/i18n'
import { ANALYSIS_STATUS } from '@/session/api/codes'
import type { OtmCompareDetail } from '@/store/modules/multiDiffResult/otmDetail'

/** What is still awaited once only this phase has finished. */
const AWAITED_AFTER = new Map<string, string>([
  [ANALYSIS_STATUS.SYS_FINISHED, '大模型数据获取中'],
  [ANALYSIS_STATUS.LLM_FINISHED, '错别字数据获取中'],
])

function describeErrors(messages: readonly string[]): string[] {
  if (messages.includes('错别字处理异常') && messages.includes('大模型处理异常')) return [t('数据获取失败')]
  return messages.map((message) => t(message === '大模型超时' ? '大模型超时未返回数据' : message))
}

/** What has failed and what is still running in the analysis of a main document; empty when all went well. */
export function getCheckErrorMessage({ analysis_phases: phases, analysis_errmsgs: errors }: OtmCompareDetail): string {
  if (phases?.length === 0) return t('数据获取中')
  const awaited = phases?.length === 1 && AWAITED_AFTER.get(phases[0])
  return [...describeErrors(errors ?? []), ...(awaited ? [t(awaited)] : [])].join('，')
}
