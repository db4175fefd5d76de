import type { ComparisonStore } from '../storage/ComparisonStore'
import type { StoredComparison } from '../storage/StoredComparison'
import type { RepeatResult } from './RepeatChecker'
import type { Finding } from './reviewKeyElements'

/** A pair's result, without the findings that the user has deleted. */
export async function readPairResult(comparisons: ComparisonStore, pair: StoredComparison): Promise<RepeatResult> {
  const result = await comparisons.result<RepeatResult>(pair)
  const { correlations, recheck_relations: relations } = result.review
  const remaining = (findings: Finding[]) => findings.filter(({ index }) => !pair.deletedFindings?.includes(index))
  const recheck_relations = { left: remaining(relations.left), right: remaining(relations.right) }
  return { ...result, review: { correlations: remaining(correlations), recheck_relations } }
}
