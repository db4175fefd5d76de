import { type DiffPart, diffTexts } from './diffTexts'
import { byAnchor, type TextChange, TextChangeType } from './TextChange'
import { TextChangeMerger } from './TextChangeMerger'

type Replacement = [removed: TextChange, added: TextChange]

/** What a proofreader would mark to turn the one text into the other, with the unchanged text in between. */
export function computeTextChanges(pageText: string, editedText: string): TextChange[] {
  return mergeShortUnchangedRuns(pairTextChanges(toTextChanges(diffTexts(pageText, editedText))))
}

export function toTextChanges(parts: readonly DiffPart[]): TextChange[] {
  let [anchor, index] = [0, 0]
  return parts.map(({ value, count, added = false, removed = false }, position) => {
    const [anchorStart, start] = [anchor, index]
    if (!added) anchor += count
    if (!removed) index += count
    return {
      id: String(position),
      value,
      count,
      added,
      removed,
      changed: added || removed,
      changeType: added ? TextChangeType.ADD : removed ? TextChangeType.REMOVE : TextChangeType.DEFAULT,
      relatedIds: [],
      anchorIndexes: [anchorStart, anchor],
      indexes: [start, index],
    }
  })
}

/** Finds the replacements, and the texts that have changed places. */
export function pairTextChanges(records: readonly TextChange[]): TextChange[] {
  const changes = records.map((record) => ({ ...record }))
  const dropped = new Set<TextChange>()
  /** The position of the last change, unless it has found its partner. */
  let unpaired: number | undefined
  let pending: { pair: Replacement; end: number } | undefined

  for (const [position, change] of changes.entries()) {
    if (!change.changed) continue
    const previous = unpaired === undefined ? undefined : changes[unpaired]
    const neighbour = changes[position - 1]
    unpaired = position
    if (!previous || previous.added === change.added) continue

    if (previous === neighbour) {
      const pair: Replacement = [previous, change]
      relate(TextChangeType.REPLACE, pair)
      // With another change between them, the two could not be joined by one stroke.
      if (pending?.end === position - 3 && isExchange(pending.pair, pair)) {
        exchange(pending.pair, changes[position - 2], pair)
        dropped.add(pending.pair[1]).add(change)
      }
      pending = pending ? undefined : { pair, end: position }
      unpaired = undefined
    } else if (previous.value === change.value) {
      if (previous.removed) previous.indexes = change.indexes
      else previous.anchorIndexes = change.anchorIndexes
      relate(TextChangeType.SWAP, [previous, neighbour])
      dropped.add(change)
      unpaired = undefined
    }
  }
  return changes.filter((change) => !dropped.has(change)).sort(byAnchor)
}

function relate(changeType: TextChangeType, changes: readonly TextChange[]): void {
  for (const change of changes) {
    change.changeType = changeType
    change.relatedIds = changes.filter((other) => other !== change).map(({ id }) => id)
  }
}

function isExchange(first: Replacement, second: Replacement): boolean {
  return first[0].value === second[1].value && first[1].value === second[0].value
}

function exchange([first, firstAdded]: Replacement, between: TextChange, [second, secondAdded]: Replacement): void {
  relate(TextChangeType.SWAP, [first, between, second])
  between.changeType = TextChangeType.DEFAULT
  first.indexes = secondAdded.indexes
  second.indexes = firstAdded.indexes
}

/** Changes with no more than `maxLength` characters between them become one replacement. */
export function mergeShortUnchangedRuns(changes: readonly TextChange[], maxLength = 2): TextChange[] {
  const merger = new TextChangeMerger()
  for (const change of changes) {
    const isInsideSwap = merger.tempChanges.at(-1)?.relatedIds.includes(change.id)
    if (change.changeType !== TextChangeType.DEFAULT || change.count <= maxLength || isInsideSwap) {
      merger.addTempChange(change)
    } else {
      merger.mergeTempChange()
      merger.addChange(change)
    }
  }
  merger.mergeTempChange()
  return merger.getFinalChanges()
}

/** Where a character of the page's text stands in the edited one; for one that is gone, where it stood. */
export function mapIndexToEdited(pageText: string, editedText: string, index: number): number {
  const change = computeTextChanges(pageText, editedText).find(
    ({ anchorIndexes: [start, end] }) => start <= index && index < end,
  )
  if (!change) return index
  const [start, end] = change.indexes
  return Math.min(start + index - change.anchorIndexes[0], end)
}

/** The line feeds that close a paragraph are not the user's to edit. */
export function splitEditableText(text: string): { editableText: string; tailUneditableText: string } {
  let end = text.length
  while (text[end - 1] === '\n') end--
  return { editableText: text.slice(0, end), tailUneditableText: text.slice(end) }
}
