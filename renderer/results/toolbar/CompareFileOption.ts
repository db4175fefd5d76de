import { t } from '@/base/i18n'
import { isFailedStatus, isFinishedStatus, isQueuingStatus } from '@/session/api/comparePredicates'
import { isComparingStatus } from '@/session/api/compareStatus'
import type { OtmCompare } from '@/store/modules/getOneToManyCompares'

/** One of the files that a main file is compared with. */
export interface CompareFileOption {
  id: number
  label: string
  status: 'queuing' | 'comparing' | 'success' | 'error' | ''
  statusText: string
}

function describeStatus(compare: OtmCompare): Pick<CompareFileOption, 'status' | 'statusText'> {
  if (isQueuingStatus(compare)) return { status: 'queuing', statusText: t('排队中') }
  if (isComparingStatus(compare)) return { status: 'comparing', statusText: t('比对中') }
  if (isFinishedStatus(compare)) return { status: 'success', statusText: t('比对成功') }
  if (isFailedStatus(compare)) return { status: 'error', statusText: t('比对异常') }
  return { status: '', statusText: '' }
}

export function toCompareFileOption(compare: OtmCompare): CompareFileOption {
  return { id: compare.id, label: compare.file2_name ?? '', ...describeStatus(compare) }
}
