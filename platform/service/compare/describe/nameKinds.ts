import type { Passage } from '../../documents/Passage'
import type { Counterparts } from '../align/Counterparts'
import type { Change } from './describeChanges'
import { findStatedNumbers } from './findStatedNumbers'
import { findStatedTitles } from './findStatedTitles'

/** Whether the number changed by which a table counts its rows. */
const isOfRowNumber = ({ cells }: Change, { left: [a], right: [b] }: Counterparts) =>
  cells !== undefined && a.numbering > 0 && b.numbering > 0 && cells.left.tokens[0] === a.tokens[0]

/**
 * Tells the changes of titles and of numbers from those of what they state: a term, an amount or a duty. Titles and
 * numbers can be left out of a comparison.
 */
export function nameKinds(documents: readonly Passage[][]) {
  const [numbers, titles] = [findStatedNumbers, findStatedTitles].map((find) => new Set(documents.flatMap(find)))
  return (change: Change, pair: Counterparts): Change => {
    const isStatedBy = (statements: ReadonlySet<Passage>) =>
      [...pair.left, ...pair.right].some((passage) => statements.has(passage))
    if (isOfRowNumber(change, pair)) return isStatedBy(numbers) ? change : { ...change, subType: 'chapter_numeral' }
    if (!change.subType?.startsWith('chapter_')) return change
    return isStatedBy(change.subType === 'chapter_numeral' ? numbers : titles)
      ? { ...change, subType: undefined }
      : change
  }
}
