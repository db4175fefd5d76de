import { heightOf, widthOf } from '@platform/pdf-engine/layout/boxes'
import type { Box, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import { range, sumBy } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { SAME_PLACE } from '../../documents/pdf/findHeaders'
import { onMostPages } from '../../documents/pdf/findRunningTexts'
import type { ReadDocument } from '../../documents/ReadDocument'
import { spanTokens } from '../../documents/Span'
import { isPicture, type Token } from '../../documents/Token'
import type { ChangedPair, PlacedChange } from '../comparePassages'
import { editSize } from '../describe/findEdits'

/** In points: 60 mm. */
const LARGEST_SEAL = 170
/** Of its height: a seal is round, and at least two pages share it. Most photos that a page's edge cuts off are wider. */
const WIDEST_SLICE = 0.55

function isSlice(token: Token, pages: readonly PageLayout[]): boolean {
  const [place] = token.chars
  if (!place || !isPicture(token)) return false
  const { page, box } = place
  const isAtEdge = box[0] <= SAME_PLACE || box[2] >= pages[page].width - SAME_PLACE
  return isAtEdge && heightOf(box) <= LARGEST_SEAL && widthOf(box) <= WIDEST_SLICE * heightOf(box)
}

/**
 * The seals over the side edges of all pages that only one document has. Each is a list of changes, since every page has a
 * slice of its own, which looks like no other.
 */
export function findSeals(body: readonly ChangedPair[], documents: Record<Side, ReadDocument>): PlacedChange[][] {
  const changes = body.flatMap((pair) => pair.changes)
  return (['left', 'right'] as const).flatMap((side) => {
    const { pages } = documents[side]
    const slices = changes.flatMap((change) => {
      const tokens = change.edits.flatMap((edit) => spanTokens(edit[side]))
      const isAlone = tokens.length > 0 && tokens.length === sumBy(change.edits, editSize)
      if (!isAlone || !tokens.every((token) => isSlice(token, pages))) return []
      const [{ page, box }] = tokens[0].chars
      // the last pages of a long document may share a seal of their own, in wider slices
      const heights: Box = [0, box[1], 0, box[3]]
      return { change, page, box: heights, content: '' }
    })
    return onMostPages(slices, range(pages.length)).map((seal) => seal.map(({ change }) => change))
  })
}
