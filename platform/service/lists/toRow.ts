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
  // without a count: "0 differences" would say that the documents are the same
  if (pairs.every(({ status }) => status === Status.FAILED)) {
    return {
      status: Status.FAILED,
      progress_data,
      finished_utc,
      err_msg: '文件夹中的文档均比对失败，展开可查看各自的原因',
    }
  }
  const total_diff = pairs.reduce((sum, pair) => sum + (pair.total_diff ?? 0), 0)
  return { status: Status.DONE, progress_data, finished_utc, total_diff }
}

/** A comparison as the lists show it. */
export function toRow(
  { comparisons, accounts }: ServiceContext,
  comparison: StoredComparison,
  access: Access,
): CompareRecord {
  const {
    share,
    sharedWith,
    comments,
    ignoredDiffs,
    wrongDiffs,
    ticket,
    exports,
    archives,
    repeatCheck,
    places,
    deletedFindings,
    ...shown
  } = comparison
  const { id, type, name1, uid } = comparison
  const owner = accounts.find(uid)?.profile
  const pairs = type === Kind.FOLDER && !archives ? comparisons.pairsOf(id) : []
  return {
    ...shown,
    config: shownConfig(comparison),
    progress_data: comparison.progress_data ?? null,
    user_compare_id: id,
    parse_utc: comparison.time_table?.parse1_start_time ?? comparison.upload_at,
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
    ...(places && {
      container_id: comparison.parent,
      similarity: comparison.similarity ?? null,
      updated_utc: comparison.finished_utc ?? comparison.upload_at,
    }),
    // a re-analysis starts from these options
    ...(pairs.length > 0 && { ...folderState(pairs), config: shownConfig({ config: pairs[0].config }) }),
  }
}
