import type { Side } from '@/session/protocol/DiffRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import type { ComparisonResult } from '../compare/ComparisonResult'
import type { PdfMark } from './annotatePdf'
import { describeDifference } from './describeDifference'

export function differenceMarks(result: ComparisonResult, side: Side): PdfMark[] {
  return result.differences.flatMap((record) => {
    const described = describeDifference(result, record)
    const text = `左：${described.left.text}\n右：${described.right.text}`
    return described[side].places.map((place) => ({ ...place, title: described.kind, text }))
  })
}

export function commentMarks(threads: readonly FileComment[]): PdfMark[] {
  return threads.flatMap(({ boxes, content }) => {
    const text = content.map(({ uname, text }) => `${uname}：${text}`).join('\n')
    return boxes.map(({ page, box }) => ({ page, rects: [box], title: content[0].uname, text }))
  })
}
