import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { mergeWith } from 'lodash-es'
import type { DiffContext } from '@/session/protocol/DiffContext'
import type { DiffRecord, PageRectMap, Rect, Side } from '@/session/protocol/DiffRecord'
import type { ReadDocument } from '../../documents/ReadDocument'
import { boxMap, gapMap, outlineMap, toMap } from '../../documents/rectMaps'
import { type Span, spanTokens } from '../../documents/Span'
import { printedSymbol } from '../../documents/symbolText'
import { type TextStyle, type Token, textOf } from '../../documents/Token'
import type { PlacedChange } from '../comparePassages'
import { joinValues } from './joinValues'
import { nodesOf } from './nodesOf'

const STYLE_NAMES: Record<TextStyle, string> = {
  struck: '删除线',
  raised: '上标',
  lowered: '下标',
  hidden: '隐藏',
  framed: '方框',
}

export function boxesOf({ edits, cells, neighbours }: PlacedChange, side: Side): PageRectMap {
  const [neighbour, cell] = [neighbours[side], cells?.[side]]
  if (neighbour) return gapMap(neighbour.passage.tokens, neighbour.after ? 'below' : 'above')
  if (cell?.frame && cell.tokens.length === 0) return toMap([cell.frame])
  return boxMap(edits.map((edit) => edit[side]))
}

/** A change as the client gets it: with boxes in a PDF, with nodes in a document that is shown as HTML. */
export function toRecord(change: PlacedChange, id: number, documents: Record<Side, ReadDocument>): DiffRecord {
  const record: DiffRecord = { id, type: change.type, sub_diff_type: change.subType }
  for (const side of ['left', 'right'] as const) {
    if (documents[side].pages.length > 0) {
      record[`${side}_box`] = boxesOf(change, side)
      record[`${side}_outline`] = outlineMap(change.around[side])
    } else {
      record[side] = nodesOf(change, side, documents[side])
      record.after ??= record[side][0]?.after
    }
  }
  return record
}

/** A sign of a symbol font as a reader sees it. A print has only its code, which no other font draws. */
function asPrinted(token: Token): Token {
  const [char] = token.chars
  const sign = char?.symbolFont && char.text === token.text && printedSymbol(char.symbolFont, char.text.charCodeAt(0))
  return sign ? { ...token, text: sign } : token
}

/** Looks are named, or a struck word would read like the plain one: "not（删除线）", "10（上标：3）". */
function toContextSide(span: Span) {
  const tokens = spanTokens(span).map(asPrinted)
  const runs = splitBefore(tokens, ({ styles }, [first]) => `${styles}` !== `${first.styles}`)
  const texts = runs.map((run, index) => {
    const [text, looks] = [textOf(run), run[0].styles?.map((style) => STYLE_NAMES[style]).join('、')]
    const gap = index > 0 && run[0].spaceBefore ? ' ' : ''
    if (!looks) return gap + text
    return runs.length === 1 ? `${text}（${looks}）` : `${gap}（${looks}：${text}）`
  })
  return { text: texts.join(''), ...boxMap([span]) }
}

/** Marks a difference also where it comes back on another page. */
export function addPages(record: DiffRecord, repeat: DiffRecord): void {
  for (const key of ['left_box', 'right_box', 'left_outline', 'right_outline'] as const) {
    record[key] = mergeWith(record[key], repeat[key], (own?: Rect[], more?: Rect[]) => own?.concat(more ?? []))
  }
}

/** The texts of a change, as the client's list and the exports show them. What only comes back is not repeated. */
export function toContext(change: PlacedChange, ...repeats: PlacedChange[]): DiffContext {
  const diffsOf = ({ edits }: PlacedChange) =>
    joinValues(edits).map(({ left, right }) => ({ left: toContextSide(left), right: toContextSide(right) }))
  const diffs = diffsOf(change)
  for (const { left, right } of repeats.filter(({ type }) => type === change.type).flatMap(diffsOf)) {
    if (!diffs.some((known) => known.left.text === left.text && known.right.text === right.text))
      diffs.push({ left, right })
  }
  return { diffs }
}
