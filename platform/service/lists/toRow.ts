import { sumBy } from 'lodash-es'
import { getAnalysisDurationSeconds } from '@/session/api/compareStatus'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { shownConfig } from '../documents/documentFormat'
import type { Access } from '../http/Access'
import type { ServiceContext } from '../ServiceContext'
import { fileId, isInProgress, Kind, Status, type StoredComparison } from '../storage/StoredComparison'

/** A folder has no state of its own: it is as far as its pairs are. */
function folderState(pairs: StoredComparison[]): Partial<CompareRecord> {
  const ended = pairs.filter(({ status }) => !isInProgress(status))
  const progress_data = { progress: Math.round((100 * ended.length) / pairs.length) }
  if (ended.length < pairs.length) return { status: Status.COMPARING, progress_data }

  const finished_utc = Math.max(...pairs.map((pair) => pair.finished_utc ?? 0))
  const seconds = sumBy(pairs, (pair) => getAnalysisDurationSeconds(pair) ?? 0)
  // the client takes the duration from these two times
  const times = { finished_utc, ...(seconds > 0 && { parse_utc: finished_utc - seconds }) }
  const failed = pairs.filter(({ status }) => status === Status.FAILED)
  if (failed.length > 0) {
    // the row has no total then: it would pass for that of all documents
    const err_msg = `${pairs.length} 组文档中有 ${failed.length} 组比对失败，展开文件夹可查看各自的原因`
    return { status: Status.FAILED, progress_data, ...times, err_msg }
  }
  return { status: Status.DONE, progress_data, ...times, total_diff: sumBy(pairs, (pair) => pair.total_diff ?? 0) }
}

/** A comparison as the lists show it. */
export function toRow(
  { comparisons, accounts }: ServiceContext,
  comparison: StoredComparison,
  access: Access,
): CompareRecord {
  // fields are named one by one: to copy all but some takes far longer, and a list may make thousands of rows
  const { id, uuid, uid, type, parent, status, name, name1, name2, total_diff, err_msg } = comparison
  const { created_utc, upload_at, finished_utc, time_table } = comparison
  const owner = accounts.find(uid)?.profile
  const pairs = type === Kind.FOLDER && !comparison.archives ? comparisons.pairsOf(id) : []
  return {
    id,
    uuid,
    uid,
    type,
    parent,
    status,
    name,
    name1,
    name2,
    total_diff,
    err_msg,
    created_utc,
    upload_at,
    finished_utc,
    time_table,
    config: shownConfig(comparison),
    progress_data: comparison.progress_data ?? null,
    user_compare_id: id,
    parse_utc: time_table?.parse1_start_time,
    nickname: owner?.nickname,
    username: owner?.origin_id,
    origin_id: owner?.origin_id,
    company: owner?.company,
    bu_name: owner?.company,
    is_shared: uid !== access.account.id && access.isSharedWithMe(comparison),
    is_demo: false,
    is_compressed_folder: Boolean(comparison.is_compressed_folder),
    ...(type === Kind.PAIR && name1 && { file1: fileId(id, 1), file2: fileId(id, 2) }),
    // without the key `similarity` the client offers no re-analysis
    ...(comparison.places && {
      container_id: parent,
      similarity: comparison.similarity ?? null,
      updated_utc: finished_utc ?? upload_at,
    }),
    // a re-analysis starts from these options
    ...(pairs.length > 0 && { ...folderState(pairs), config: shownConfig({ config: pairs[0].config }) }),
  }
}
