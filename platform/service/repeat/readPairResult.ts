import { readResult } from '../storage/resultFiles'
import type { StoredComparison } from '../storage/StoredComparison'
import type { RepeatResult } from './RepeatChecker'
import type { Finding } from './reviewKeyElements'

/** The stored result at `path`, without its contexts and the findings that the user has deleted from it. */
export function readPairResult(path: string, pair: StoredComparison): Omit<RepeatResult, 'contexts'> {
  const result = readResult<RepeatResult>(path)
  const { correlations, recheck_relations: relations } = result.review
  const remaining = (findings: Finding[]) => findings.filter(({ index }) => !pair.deletedFindings?.includes(index))
  const recheck_relations = { left: remaining(relations.left), right: remaining(relations.right) }
  return { ...result, review: { correlations: remaining(correlations), recheck_relations } }
}
