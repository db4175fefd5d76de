import { t } from '@/base/i18n'

/** The choice that does not filter. */
export const ALL = 'all'
/** The field that stands for a range of days, and fills `start` and `end`. */
export const UPLOAD_TIME = 'uploadTime'

export interface SearchField {
  label: string
  /** The name of the search parameter. */
  value: string
  type: 'number' | 'text' | 'date'
}

export interface FilterOption {
  title: string
  optionList: readonly { label: string; value: string }[]
}

export const COMPARE_SEARCH_FIELDS: readonly SearchField[] = [
  { label: t('比对ID'), value: 'cmp_id', type: 'number' },
  { label: t('文档名'), value: 'fname', type: 'text' },
  { label: t('上传时间'), value: UPLOAD_TIME, type: 'date' },
]

export const COMPARE_STATUS_FILTER: FilterOption = {
  title: t('比对任务状态'),
  optionList: [
    { label: t('全部'), value: ALL },
    { label: t('待上传'), value: 'wait_upload' },
    { label: t('排队中'), value: 'waiting' },
    { label: t('比对中'), value: 'comparing' },
    { label: t('比对完成'), value: 'done' },
    { label: t('比对异常'), value: 'failed' },
  ],
}

export const COMPARISON_WAY_FILTER: FilterOption = {
  title: t('比对方式'),
  optionList: [
    { label: t('全部'), value: ALL },
    { label: t('单个比对'), value: '1' },
    { label: t('批量比对'), value: '2' },
  ],
}
