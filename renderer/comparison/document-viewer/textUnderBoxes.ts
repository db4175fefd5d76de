import { checkBoxOverlap } from '@/base/values/boxes'
import type { PredictionBlock } from '@/session/api/compareResults'
import type { Rect } from '@/session/protocol/DiffRecord'

export interface BoxOnPage {
  /** In points. */
  outline: Rect
  /** The blocks of the box's page. */
  blocks: readonly PredictionBlock[]
}

/** The characters that the boxes cover, box after box, with a line break wherever the block changes. */
export function textUnderBoxes(boxes: readonly BoxOnPage[]): string {
  const covered = boxes.flatMap(({ outline, blocks }) =>
    blocks.flatMap((block) =>
      charsOf(block)
        .filter(({ box }) => checkBoxOverlap(box, outline))
        .map(({ text }) => ({ text, block })),
    ),
  )
  const pieces = covered.map(({ text, block }, at) =>
    at > 0 && block !== covered[at - 1].block ? `\r\n${text}` : text,
  )
  return pieces.join('').trim()
}

function charsOf({ cells, chars = [] }: PredictionBlock) {
  return cells ? Object.values(cells).flatMap((cell) => cell.chars ?? []) : chars
}
