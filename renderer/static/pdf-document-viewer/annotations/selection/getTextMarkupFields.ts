import type { TextMarkupFields } from '@viewer/core/annotationRecords'
import type { AuthorInfo } from '../AnnotationService'
import type { PageInfo } from '../PageInfo'
import type { WidgetData } from '../WidgetParameters'
import { getQuadPoints } from './getQuadPoints'

/** What a highlight, an underline and a strike-out of the selected lines have in common. */
export function getTextMarkupFields(
  { rect, rects = [], pageNumber }: WidgetData,
  pageInfo: PageInfo,
  { author = '', authorID }: AuthorInfo,
): TextMarkupFields {
  return {
    rect,
    pageNumber,
    authorID,
    quadPoints: getQuadPoints(rects, pageInfo),
    titleObj: { str: author, dir: 'ltr' },
    contentsObj: { str: '', dir: 'ltr' },
  }
}
