import type { Side } from '@/session/protocol/DiffRecord'
import type { MultiDiffItem } from '@/store/formatDiff'
import { isMainDocumentCheck, partOf, type ShownDiff, SUB_FILE_NUMS } from '../ShownDiff'

/** Either the right document has to become another sub-file first, or this is what to show. */
export type SubFileChoice = { switchTo: number } | { diff: ShownDiff }

/** What selecting a one-to-many entry comes to while sub-file `shownNum` stands on the right. */
export function chooseSubFile(entry: MultiDiffItem, shownNum: number, displayedNums: readonly number[]): SubFileChoice {
  const isCheck = isMainDocumentCheck(entry)
  const wanted = isCheck ? 1 : shownNum
  const candidates = SUB_FILE_NUMS.filter((num) => partOf(entry, num) && displayedNums.includes(num))
  if (!isCheck && candidates.length > 0 && !candidates.includes(wanted)) return { switchTo: candidates[0] }

  const part = partOf(entry, wanted) ?? { id: entry.id, type: entry.type }
  const parts = [part, ...SUB_FILE_NUMS.flatMap((num) => (num === wanted ? [] : (partOf(entry, num) ?? [])))]
  const gather = (key: `${Side}${'Boxes' | 'Blocks'}`) => parts.flatMap((each) => each[key] ?? [])
  return {
    diff: {
      ...part,
      leftBoxes: gather('leftBoxes'),
      leftBlocks: gather('leftBlocks'),
      rightBoxes: part.rightBoxes && gather('rightBoxes'),
      rightBlocks: part.rightBlocks && gather('rightBlocks'),
    },
  }
}
