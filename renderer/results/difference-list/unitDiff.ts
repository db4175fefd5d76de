import type { DiffContext, DiffContexts } from '@/session/protocol/DiffContext'
import type { ContextPiece, Side } from '@/session/protocol/DiffRecord'
import type { DiffTypeDetail } from '@/store/differenceTypes'
import { type DiffBox, type DiffItem, formatBox } from '@/store/formatDiff'
import type { UnitDiff } from '@/store/modules/UnitDiff'
import { normalizeDiffText } from './changedText'
import { extractChangedWords } from './extractChangedWords'

/** What the list reads of a difference. */
export type ListedDiff = Pick<
  DiffItem,
  'id' | 'diffType' | 'leftBoxes' | 'rightBoxes' | 'left_context' | 'right_context'
>

/** One difference as the list shows it. */
export interface ListEntry {
  diffType: DiffTypeDetail
  allTextOfOneDiff: UnitDiff[]
}

/** The result is of an older kind and lacks texts: only comparing again brings them. */
export class NeedRematchError extends Error {
  constructor() {
    super('needRematch')
  }
}

/** In points. A piece that reaches less far into a box is the neighbouring character. */
const MIN_OVERLAP = 2.5

function isParagraphTextChangeDiff(diffType: DiffTypeDetail | string): boolean {
  return /^(para|chars)_(change|replace)$/.test(typeof diffType === 'string' ? diffType : diffType.type)
}

export function createUnitDiffItem(diffType: DiffTypeDetail | string, data: Partial<UnitDiff>): UnitDiff {
  const whole = { leftText: normalizeDiffText(data.leftText), rightText: normalizeDiffText(data.rightText) }
  const isChangedTextOnly = isParagraphTextChangeDiff(diffType)
  const texts = isChangedTextOnly ? extractChangedWords(whole.leftText, whole.rightText) : whole
  return {
    ...data,
    ...texts,
    isChangedTextOnly,
    showLeftLine: texts.leftText !== '',
    showRightLine: texts.rightText !== '',
  }
}

const showsALine = (unit: UnitDiff) => unit.showLeftLine || unit.showRightLine

/** Whether a unit can be marked on the pages by itself. */
export function isPickable({ isMiniDiff, leftAnnot, rightAnnot }: UnitDiff): boolean {
  return Boolean(isMiniDiff && (leftAnnot?.length || rightAnnot?.length))
}

function liesIn([, [x0, y0, x1, y1], page]: ContextPiece, { outline, page: boxPage }: DiffBox): boolean {
  if (typeof page === 'number' && page !== boxPage) return false
  const width = Math.min(x1, outline[2]) - Math.max(x0, outline[0])
  const height = Math.min(y1, outline[3]) - Math.max(y0, outline[1])
  return width > MIN_OVERLAP && height > 0
}

/** The text under one box of a difference of the older kind. */
export function getUnitDiffText(diff: ListedDiff, index: number, side: Side): string {
  const box = diff[`${side}Boxes`].at(index)
  if (!box) return ''
  const pieces = diff[`${side}_context`]
  if (!pieces) throw new NeedRematchError()
  return pieces.flatMap((piece) => (liesIn(piece, box) ? piece[0] : [])).join('')
}

/** Older results have no units: each box of the side with more boxes stands for one. */
export function formatLegacyEntry(diff: ListedDiff): ListEntry {
  const { diffType, leftBoxes, rightBoxes } = diff
  const units = (leftBoxes.length >= rightBoxes.length ? leftBoxes : rightBoxes).map(({ id }, index) =>
    createUnitDiffItem(diffType, {
      id,
      leftText: getUnitDiffText(diff, index, 'left'),
      rightText: getUnitDiffText(diff, index, 'right'),
    }),
  )
  return { diffType, allTextOfOneDiff: units.filter(showsALine) }
}

function formatMiniEntry({ id, diffType }: ListedDiff, diffs: DiffContext['diffs']): ListEntry {
  const common = { isMiniDiff: true, parentDiffId: id }
  if (!diffs) {
    const placeholder = { ...common, leftText: null, rightText: null, leftAnnot: [], rightAnnot: [] }
    return { diffType, allTextOfOneDiff: [placeholder] }
  }
  const toUnits = (type: DiffTypeDetail | string) =>
    diffs
      .map(({ left, right }) =>
        createUnitDiffItem(type, {
          ...common,
          leftText: left.text,
          rightText: right.text,
          leftAnnot: formatBox(left, null, 'mini'),
          rightAnnot: formatBox(right, null, 'mini'),
        }),
      )
      .filter(showsALine)
  const units = toUnits(diffType)
  // a picture that replaces another reads the same: an entry without a word would not say that it is one
  return { diffType, allTextOfOneDiff: units.length > 0 ? units : toUnits('') }
}

function swapSides({ diffs, left_context, right_context }: DiffContext): DiffContext {
  return {
    diffs: diffs?.map(({ left, right }) => ({ left: right, right: left })),
    left_context: right_context,
    right_context: left_context,
  }
}

/** One server writes all contexts of a result alike, so the first tells. */
export function isLegacyFormat(contexts: DiffContexts): boolean {
  const first = Object.values(contexts).at(0)
  return first !== undefined && !('diffs' in first)
}

/** One entry per difference, from fetched contexts. Those come with the server's sides even when `reverse` is on. */
export function formatEntries(diffs: readonly ListedDiff[], contexts: DiffContexts, reverse = false): ListEntry[] {
  const isLegacy = isLegacyFormat(contexts)
  return diffs.map((diff) => {
    const fetched = contexts[diff.id]
    if (!fetched) return formatMiniEntry(diff, null)
    const context = reverse ? swapSides(fetched) : fetched
    return isLegacy ? formatLegacyEntry({ ...diff, ...context }) : formatMiniEntry(diff, context.diffs)
  })
}
