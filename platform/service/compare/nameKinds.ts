import type { Passage } from '../documents/Passage'
import type { Counterparts } from './Counterparts'
import type { Change } from './describeChanges'
import { findStatedNumbers } from './findStatedNumbers'
import { findStatedTitles } from './findStatedTitles'

/**
 * Tells the changes of titles and of numbers from those of what they state: a term, an amount or a duty. Titles and
 * numbers can be left out of a comparison.
 */
export function nameKinds(documents: readonly Passage[][]) {
  const [numbers, titles] = [findStatedNumbers, findStatedTitles].map((find) => new Set(documents.flatMap(find)))
  return (change: Change, pair: Counterparts): Change => {
    if (!change.subType?.startsWith('chapter_')) return change
    const statements = change.subType === 'chapter_numeral' ? numbers : titles
    const isStated = [...pair.left, ...pair.right].some((passage) => statements.has(passage))
    return isStated ? { ...change, subType: undefined } : change
  }
}
