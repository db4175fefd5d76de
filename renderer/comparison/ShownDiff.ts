import type { DiffRecord, Side } from '@/session/protocol/DiffRecord'
import { SUB_DIFF_KEYS } from '@/session/protocol/MultiDiffRecord'
import { MAIN_DOCUMENT_TYPES } from '@/store/differenceTypes'
import type { DiffBox, DiffItem, MultiDiffItem, Place, SubDiff } from '@/store/formatDiff'

export const SIDES: readonly Side[] = ['left', 'right']

/** The documents that a one-to-many result compares with the main one. */
export const SUB_FILE_NUMS: readonly number[] = [1, 2, 3]

/** An entry of the list that the view steps through. */
export type ListedDiff = DiffItem | MultiDiffItem

/** What the two documents show of a list entry: the entry itself or, one-to-many, its part for one sub-file. */
export interface ShownDiff extends DiffRecord, Omit<SubDiff, keyof DiffRecord> {}

export function boxesOf(diff: ShownDiff, side: Side): readonly DiffBox[] {
  return diff[`${side}Boxes`] ?? []
}

export function blocksOf(diff: ShownDiff, side: Side): readonly DiffBox[] {
  return diff[`${side}Blocks`] ?? []
}

export function firstBoxOf(diff: ShownDiff, side: Side): Place | undefined {
  return diff[`${side}FirstBox`] ?? undefined
}

/** A finding that concerns the left document alone. */
export function isMainDocumentCheck({ type }: { type: string }): boolean {
  return MAIN_DOCUMENT_TYPES.includes(type)
}

/** A one-to-many entry's part for a sub-file (1 to 3) under the entry's id; none where that file does not differ. */
export function partOf(entry: MultiDiffItem, subFileNum: number): ShownDiff | undefined {
  const part = entry[SUB_DIFF_KEYS[subFileNum - 1]]
  if (!part || Object.keys(part).length === 0) return undefined
  return { type: entry.type, ...part, id: entry.id }
}
