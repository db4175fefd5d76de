import { sum, sumBy, uniqBy } from 'lodash-es'
import { Status } from '../storage/StoredComparison'
import type { Use } from './listUses'

/** An average; that of nothing is null. */
const per = (total: number, count: number) => (count > 0 ? total / count : null)

/** How long a pair took, from the first read to the result; the wait in the queue does not count. */
const analysisSeconds = ({ time_table }: Use) =>
  time_table ? [Number(time_table.process_finished_time) - Number(time_table.parse1_start_time)] : []

/** The statistics' figures of some uses. Differences, repeat points and times are those of the finished pairs. */
export function sumUses(uses: readonly Use[]) {
  const pairs = uses.filter(({ isPair }) => isPair)
  const projects = uses.filter(({ isPair }) => !isPair)
  const done = pairs.filter(({ status }) => status === Status.DONE)
  const found = sumBy(done, ({ total_diff }) => total_diff ?? 0)
  const seconds = done.flatMap(analysisSeconds).filter(Number.isFinite)
  const files = sumBy(uses, 'files')
  const pages = sumBy(uses, 'pages')
  return {
    container_count: projects.length,
    container_deleted: projects.filter(({ isRemoved }) => isRemoved).length,
    compare_count: pairs.length,
    compare_done: done.length,
    compare_failed: pairs.filter(({ status }) => status === Status.FAILED).length,
    compare_deleted: pairs.filter(({ isRemoved }) => isRemoved).length,
    diff_count: found,
    average_diff_count: per(found, done.length),
    similar_count: found,
    average_similar_count: per(found, done.length),
    /** Minutes. */
    average_analysis_cost: per(sum(seconds) / 60, seconds.length),
    /** Seconds, to the millisecond: the page shows this one as it comes. */
    average_page_analysis_cost: seconds.length > 0 && pages > 0 ? Number((sum(seconds) / pages).toFixed(3)) : null,
    user_count: uniqBy(uses, 'uid').length,
    file_count: files,
    similar_file_count: files,
    file_page_count: pages,
    export_excels_count: sumBy(uses, ({ exports }) => exports?.excel ?? 0),
    export_annotations_count: sumBy(uses, ({ exports }) => exports?.annotations ?? 0),
  }
}
