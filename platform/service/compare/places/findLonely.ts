import { centerY, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type { LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { groupBy, sortBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { isPicture } from '../../documents/Token'

/** The passages of which no line has anything beside it on its page: most of a text, in which nothing can change its place. */
export function findLonely(passages: readonly Passage[]): Set<Passage> {
  // a picture may stand anywhere in its line
  const lonely = new Set(passages.filter(({ cells, tokens }) => !cells && !tokens.some(isPicture)))
  const lines = passages.flatMap((passage) => {
    const own = new Map<LayoutLine, number>()
    for (const { chars } of passage.tokens) for (const { line, page } of chars) own.set(line, page)
    return [...own].map(([line, page]) => ({
      passage,
      page: `${page} ${line.direction}`,
      box: toReadingFrame(line.box, line.direction),
    }))
  })
  for (const onPage of Object.values(groupBy(lines, 'page'))) {
    const sorted = sortBy(onPage, ({ box }) => box[1])
    let lowest = sorted[0]
    for (const line of sorted.slice(1)) {
      if (centerY(line.box) < lowest.box[3]) {
        lonely.delete(line.passage)
        lonely.delete(lowest.passage)
      }
      if (line.box[3] > lowest.box[3]) lowest = line
    }
  }
  return lonely
}
