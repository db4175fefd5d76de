import type { DiffContext } from '@/session/protocol/DiffContext'
import type { DiffRecord, PageRectMap, Side } from '@/session/protocol/DiffRecord'
import type { PlacedChange } from './comparePassages'
import { type Span, spanTokens } from './findEdits'
import { boxMap, gapMap, outlineMap, toMap } from './rectMaps'
import { type TextStyle, textOf } from './Token'

const STYLE_NAMES: Record<TextStyle, string> = { struck: '删除线', raised: '上标', lowered: '下标', hidden: '隐藏' }

function boxesOf({ edits, cells, neighbours }: PlacedChange, side: Side): PageRectMap {
  const [neighbour, cell] = [neighbours[side], cells?.[side]]
  if (neighbour) return gapMap(neighbour.passage.tokens, neighbour.after ? 'below' : 'above')
  if (cell?.frame && cell.tokens.length === 0) return toMap([cell.frame])
  return boxMap(edits.map((edit) => edit[side]))
}

/** A change as the client gets it. */
export function toRecord(change: PlacedChange, id: number): DiffRecord {
  return {
    id,
    type: change.type,
    sub_diff_type: change.subType,
    left_box: boxesOf(change, 'left'),
    right_box: boxesOf(change, 'right'),
    left_outline: outlineMap(change.around.left),
    right_outline: outlineMap(change.around.right),
  }
}

/** A look that all of the text has is named behind it, or a struck word would read like the plain one. */
function toContextSide(span: Span) {
  const tokens = spanTokens(span)
  const shared = tokens[0]?.styles?.filter((style) => tokens.every(({ styles }) => styles?.includes(style))) ?? []
  return { text: textOf(tokens) + shared.map((style) => `（${STYLE_NAMES[style]}）`).join(''), ...boxMap([span]) }
}

/** The texts of a change, as the client's list and the exports show them. */
export const toContext = ({ edits }: PlacedChange): DiffContext => ({
  diffs: edits.map(({ left, right }) => ({ left: toContextSide(left), right: toContextSide(right) })),
})
