import { t } from '@/base/i18n'
import { SIMILARITY_CHECK_MODE } from '@/session/api/codes'
import type { SimilarityProject } from '@/session/api/similarity'
import { isProjectWaitUploadStatus } from './repeatCheckStatus'
import { toPercent } from './thresholdPercent'

export function thresholdText(project: SimilarityProject): string {
  const threshold = project.config?.cmp_config?.similar_threshold
  return isProjectWaitUploadStatus(project) || threshold == null ? '-' : `${toPercent(threshold)}%`
}

function yesOrNo(choice?: boolean): string {
  if (choice == null) return '-'
  return choice ? t('是') : t('否')
}

/** The options that a project was created with, one to a line. */
export function describeProjectConfig(project: SimilarityProject): string[] {
  const { config = {} } = project
  const isExact = config.similarity_check_mode === SIMILARITY_CHECK_MODE.EXACT
  return [
    [t('查重模式'), isExact ? t('精确查重') : t('相似查重')],
    [t('重复率阈值'), thresholdText(project)],
    [isExact ? t('设置最小连续重复字符') : t('设置最小重复字符'), config.min_duplicate_chars ?? '-'],
    [t('是否设置基准文档'), yesOrNo(config.use_baseline)],
    [t('是否进行关联方查重'), yesOrNo(config.enable_related_party_check)],
    [t('是否使用 RS 版 Quenvar'), yesOrNo(config.cmp_config?.use_rs_quenvar)],
  ].map((line) => line.join('：'))
}
