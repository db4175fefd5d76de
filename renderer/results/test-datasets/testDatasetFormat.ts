import type { TagProps } from 'element-plus'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'

export const FIX_STATUS_TEXT = { no_wrong: '无误报', unfixed: '未修复', partially_fixed: '部分修复', fixed: '已修复' }

const FIX_STATUS_TAG = new Map<string | undefined, TagProps['type']>([
  ['no_wrong', 'info'],
  ['unfixed', 'danger'],
  ['partially_fixed', 'warning'],
  ['fixed', 'success'],
])

const NOTHING = '-'
const SHORT_COMMIT_LENGTH = 8
/** A longer name keeps this many characters at each end. */
const KEPT_AT_ENDS = 8
const ELLIPSIS = '..'

/** A status that this client does not know shows as it came. */
export function fixStatusText(status?: string): string {
  const [, text] = Object.entries(FIX_STATUS_TEXT).find(([key]) => key === status) ?? []
  return text ? t(text) : status || NOTHING
}

export const fixStatusTag = (status?: string) => FIX_STATUS_TAG.get(status)

export const shortCommit = (commitHash?: string) => commitHash?.slice(0, SHORT_COMMIT_LENGTH) || NOTHING

export function formatCommits(commits: unknown): string {
  return Array.isArray(commits) && commits.length > 0 ? commits.map(String).map(shortCommit).join(', ') : NOTHING
}

export function middleEllipsis(value?: string): string {
  const characters = [...(value || NOTHING)]
  if (characters.length <= 2 * KEPT_AT_ENDS + ELLIPSIS.length) return characters.join('')
  return [...characters.slice(0, KEPT_AT_ENDS), ELLIPSIS, ...characters.slice(-KEPT_AT_ENDS)].join('')
}

/** The date in a text as it is written there, else the local date of a time in seconds or milliseconds. */
export function formatDate(value?: string | number | null): string {
  const DATE = /\d{4}-\d\d-\d\d/
  if (!value) return NOTHING
  return (DATE.exec(String(value)) ?? DATE.exec(formatDateTime(Number(value))))?.[0] ?? NOTHING
}
