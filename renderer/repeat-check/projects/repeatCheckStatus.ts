import { t } from '@/base/i18n'
import { REPEAT_CHECK_STATUS } from '@/session/api/codes'
import { isFailedStatus, isFinishedStatus, isQueuingStatus } from '@/session/api/comparePredicates'
import type { SimilarityCompare, SimilarityProject } from '@/session/api/similarity'

export const isProjectProcessiongStatus = ({ status }: SimilarityProject) => status === REPEAT_CHECK_STATUS.PROCESSING
export const isProjectWaitUploadStatus = ({ status }: SimilarityProject) => status === REPEAT_CHECK_STATUS.WAIT_UPLOAD

/** Whether the server may still change the pair. */
export const isNeedFreshFileList = (pair: SimilarityCompare) => !isFinishedStatus(pair) && !isFailedStatus(pair)

export interface StatusInfo {
  text: string
  icon: 'icon-success' | 'icon-error' | 'icon-loading'
}

export function getStatusInfo(pair: SimilarityCompare): StatusInfo {
  if (isFinishedStatus(pair)) return { text: t('查重完成'), icon: 'icon-success' }
  if (isFailedStatus(pair)) return { text: t('查重异常'), icon: 'icon-error' }
  return { text: isQueuingStatus(pair) ? t('排队中...') : t('查重中...'), icon: 'icon-loading' }
}
