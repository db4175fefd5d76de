import { readFile } from 'node:fs/promises'
import type { StoredComparison } from '../storage/StoredComparison'
import type { RepeatResult } from './RepeatChecker'
import type { Finding } from './reviewKeyElements'

/** The stored result at `path`, without the findings that the user has deleted from it. */
export async function readPairResult(path: string, pair: StoredComparison): Promise<RepeatResult> {
  const result: RepeatResult = JSON.parse(await readFile(path, 'utf8'))
  const { correlations, recheck_relations: relations } = result.review
  const remaining = (findings: Finding[]) => findings.filter(({ index }) => !pair.deletedFindings?.includes(index))
  const recheck_relations = { left: remaining(relations.left), right: remaining(relations.right) }
  return { ...result, review: { correlations: remaining(correlations), recheck_relations } }
}
