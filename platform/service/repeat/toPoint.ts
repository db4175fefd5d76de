import { groupBy } from 'lodash-es'
import type { DiffContextSide } from '@/session/protocol/DiffContext'
import type { DiffRecord, HtmlDiffNode, PageRectMap } from '@/session/protocol/DiffRecord'
import { boxMap, outlineMap } from '../documents/rectMaps'
import { wholeSpan } from '../documents/Span'
import { type Token, textOf } from '../documents/Token'
import { type CountedText, type Stretch, writtenPieces } from './CountedText'
import type { Repeat } from './findRepeats'

/** A repeat as the client gets it. Beside a workbook the right side has another form, too. */
export interface RepeatPoint extends Omit<DiffRecord, 'id' | 'left_box' | 'right_box' | 'right'> {
  id: number
  left_box?: DiffContextSide
  right_box?: DiffContextSide
  right?: { text: string; boxes: PageRectMap; outline: PageRectMap }[]
}

function describe(text: CountedText, stretches: readonly Stretch[]) {
  const pieces = stretches.flatMap((stretch) => writtenPieces(text, stretch))
  return {
    text: pieces.map(textOf).join('…'),
    boxes: boxMap(pieces.map(wholeSpan)),
  }
}

/** Marks a whole cell of a workbook: the page shows all points of a cell with the highlight of the first. */
function cellNodes(tokens: readonly Token[]): HtmlDiffNode[] {
  const ranges = tokens.flatMap(({ node }) => node ?? [])
  return Object.values(groupBy(ranges, 'id')).map((own) => ({
    node_id: own[0].id,
    highlights: [[0, own[own.length - 1].to]],
    after: false,
  }))
}

/** The point, and the two texts that it repeats. */
export function toPoint(
  repeat: Repeat & { subType?: string },
  id: number,
  leftText: CountedText,
  rightText: CountedText,
) {
  const [left, right] = [describe(leftText, repeat.left), describe(rightText, repeat.right)]
  const leftTokens = leftText.passages[repeat.leftPassage].tokens
  const outline = outlineMap(rightText.passages[repeat.rightPassage].tokens)
  const sides = leftTokens[0].node
    ? { left: cellNodes(leftTokens), right: [{ ...right, outline }] }
    : {
        left_box: { text: left.text, ...left.boxes },
        right_box: { text: right.text, ...right.boxes },
        left_outline: outlineMap(leftTokens),
        right_outline: outline,
      }
  const point: RepeatPoint = {
    id,
    type: 'equal',
    sub_diff_type: repeat.subType,
    ...sides,
    left_idxes: [repeat.leftPassage],
    right_idxes: [repeat.rightPassage],
    words_count: repeat.words,
    ratio: Math.round(repeat.ratio * 10_000) / 10_000,
  }
  return { point, context: { diffs: [{ left: { text: left.text }, right: { text: right.text } }] } }
}
