/*
 * Decides from a row's fields, the user's role, the edition and the store's config which entries
 * and buttons a row gets, and words its duration and number. The functions hold no state and ask
 * the session at each call, so an answer can change while the row stays the same.
 */
import { isCanRecompareStatus, isDiffResultReadyStatus, isFinishedStatus } from '@/session/api/comparePredicates'
import { formateSecond, getAnalysisDurationSeconds } from '@/session/api/compareStatus'
import { isEdition } from '@/session/edition'
import { featurePerimeter, userPerimeter } from '@/session/perimeters'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { store } from '@/store/store'

// What a row of the comparison list shows and offers, to this user in this edition.

export function roAdminEnabled(): boolean {
  return userPerimeter.isAdmin() && Boolean(store.state.config.ro_admin_enabled)
}

/**
 * Administrators are settled by the first line, in two editions; department administrators get it
 * in LOSTRA alone.
 */
export function isShowOwnUser(): boolean {
  if (userPerimeter.isAdmin()) return isEdition('ORBEL', 'LOSTRA')
  return userPerimeter.isDeptAdmin() && isEdition('LOSTRA')
}

export function isShowOwnDepartment(): boolean {
  return isEdition('MUROV') && userPerimeter.isAdmin()
}

/**
 * A row being parsed again loses its result entry whatever its status says, and with it the Excel
 * download, which builds on this check.
 */
export function isShowDiffResultEntry(row: CompareRecord): boolean {
  return !row.re_parsing && (isFinishedStatus(row) || isDiffResultReadyStatus(row))
}

export function isShowDownloadDiffExcelBtn(row: CompareRecord): boolean {
  return !row.config?.is_html_compare && isShowDiffResultEntry(row)
}

export function isShowReAnalysisBtn(row: CompareRecord): boolean {
  return featurePerimeter.enableRecompareProject() && isCanRecompareStatus(row)
}

/**
 * The order decides: a row being parsed again is never removable, then YARDO-PEM looks at sharing
 * alone, and demo rows are barred only outside the common project list. In that list, the row must
 * be the user's own unless an administrator asks.
 */
export function isShowRemoveDocBtn(row: CompareRecord, isCommonProjectList = false): boolean {
  if (row.re_parsing) return false
  if (isEdition('YARDO-PEM')) return !row.is_shared
  if (!isCommonProjectList) return !row.is_demo
  // The user's id stands in when user_id is undefined.
  const { id, user_id = id } = userPerimeter.currentUser()
  return userPerimeter.isAdmin() || row.uid === user_id
}

/**
 * The parent condition binds administrators too.
 */
export function canManagePermissions(row: CompareRecord): boolean {
  return isEdition('YARDO-PEM') && (userPerimeter.isAdmin() || !row.is_shared) && row.parent === -1
}

export function getParsingTime(row: CompareRecord): string {
  const seconds = getAnalysisDurationSeconds(row)
  // Only undefined gives an empty text; a duration of 0 is still formatted.
  return seconds === undefined ? '' : formateSecond(seconds)
}

/** The number by which the user knows the comparison. */
export function getProjectIdLabel({
  id,
  origin_id,
  user_compare_id,
}: Pick<CompareRecord, 'id' | 'origin_id' | 'user_compare_id'>): number | string | undefined {
  // An origin_id of 'a' with user_compare_id 12 gives 'a-12'; without an origin_id the bare number
  // remains.
  if (isEdition('KELPRA')) return origin_id ? `${origin_id}-${user_compare_id}` : user_compare_id
  // The per-user number needs both the perimeter's refusal of real ids and the config flag;
  // otherwise the real id shows.
  return !featurePerimeter.showRealCompareID() && store.state.config.display_user_compare_id ? user_compare_id : id
}
