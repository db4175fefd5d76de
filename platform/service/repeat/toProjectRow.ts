import { REPEAT_CHECK_STATUS } from '@/session/api/codes'
import type { SimilarityProject } from '@/session/api/similarity'
import type { ServiceContext } from '../ServiceContext'
import { isInProgress, Status, type StoredComparison, type StoredProject } from '../storage/StoredComparison'

/** A project is as far as its pairs are. One that could not be checked must not pass for one without repeats. */
function projectStatus(project: StoredProject, pairs: readonly StoredComparison[]): string {
  if (project.status === Status.AWAIT_UPLOAD) return REPEAT_CHECK_STATUS.WAIT_UPLOAD
  if (pairs.some(({ status }) => isInProgress(status))) return REPEAT_CHECK_STATUS.PROCESSING
  return pairs.length > 0 && pairs.every(({ status }) => status === Status.DONE)
    ? REPEAT_CHECK_STATUS.FINISHED
    : REPEAT_CHECK_STATUS.EXCEPTION
}

/** Whether there are results to export: also beside pairs that have failed, which the tables name. */
export const hasExport = (pairs: readonly StoredComparison[]): boolean =>
  pairs.some(({ status }) => status === Status.DONE) && !pairs.some(({ status }) => isInProgress(status))

export function toProjectRow({ comparisons, accounts }: ServiceContext, project: StoredProject): SimilarityProject {
  const { id, uid, name = '', config, created_utc, upload_at } = project
  const { templates, documents, renamed_utc = 0, ...settings } = project.repeatCheck
  const pairs = comparisons.pairsOf(id)
  const status = projectStatus(project, pairs)
  const owner = accounts.find(uid)?.profile
  return {
    id,
    name,
    status,
    config: { ...settings, similar_threshold: config.similar_threshold, cmp_config: config },
    meta: {
      file_names: documents.map(({ name }) => name),
      ignores: templates.length > 0 ? { count: templates.length } : {},
    },
    items: pairs.map((pair) => pair.id),
    created_utc,
    updated_utc: Math.max(upload_at, renamed_utc, ...pairs.map(({ finished_utc }) => finished_utc ?? 0)),
    user_id: uid,
    nickname: owner?.nickname,
    company: owner?.company,
    export: hasExport(pairs),
    is_demo: false,
    is_shared: false,
  }
}
