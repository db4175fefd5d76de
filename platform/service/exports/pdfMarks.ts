import type { Side } from '@/session/protocol/DiffRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import type { ComparisonResult } from '../compare/ComparisonResult'
import type { PdfMark } from './annotatePdf'
import { describeDifference } from './describeDifference'

/** The marks of one document. Whoever has only that one cannot tell what was shown on the left. */
export function differenceMarks(result: ComparisonResult, side: Side): PdfMark[] {
  const [left, right] = side === 'left' ? ['本文档', '对比文档'] : ['对比文档', '本文档']
  return result.differences.flatMap((record) => {
    const described = describeDifference(result, record)
    const text = `${left}：${described.left.text}\n${right}：${described.right.text}`
    return described[side].places.map((place) => ({ ...place, title: described.kind, text }))
  })
}

export function commentMarks(threads: readonly FileComment[]): PdfMark[] {
  return threads.flatMap(({ boxes, content }) => {
    const text = content.map(({ uname, text }) => `${uname}：${text}`).join('\n')
    return boxes.map(({ page, box }) => ({ page, rects: [box], title: content[0].uname, text }))
  })
}
