import { z } from 'zod'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import { renderModesOf, shownConfig } from '../documents/documentFormat'
import type { ServiceContext } from '../ServiceContext'
import { fileId, type StoredComparison } from '../storage/StoredComparison'

export const DiffIds = z.object({ diff_ids: z.array(z.union([z.number(), z.string()])) })

/** The parts of a finished comparison, as its owner and the visitors of its share both read them. */
export function resultViews({ comparisons }: ServiceContext, comparison: StoredComparison) {
  const read = () => comparisons.result(comparison)

  return {
    /** About the comparison. If it is reversed the client swaps ids, names and pages, but not the render modes. */
    info(isReversed = false): CompareInfo {
      const { id, name1 = '', name2 = '', status, similarity } = comparison
      const { pageInfo } = read()
      return {
        cmp_id: id,
        file1_id: fileId(id, 1),
        file2_id: fileId(id, 2),
        file1_name: name1,
        file2_name: name2,
        file1_page_info: pageInfo[0],
        file2_page_info: pageInfo[1],
        ...renderModesOf(comparison, isReversed),
        uid: comparison.uid,
        status,
        container_id: comparison.places && comparison.parent,
        similarity,
        show_similarity_ratio: true,
        config: shownConfig(comparison),
      }
    },

    data() {
      const { differences, total_diff, detail_diff_count } = read()
      return { result: differences, total_diff, detail_diff_count }
    },

    contexts(body: unknown) {
      const ids = DiffIds.parse(body).diff_ids
      comparisons.requireLatestResult(comparison, ids)
      const contexts = comparisons.contexts(comparison)
      return Object.fromEntries(ids.map((id) => [id, contexts[Number(id)] ?? { diffs: null }]))
    },

    syllabus(id: string) {
      const { file } = comparisons.file(id, comparison)
      return { syllabus: read().syllabus[file - 1] }
    },
  }
}
