import type { EngineAnnotationObjects, EnginePageRecord } from '@engine/EngineAnnotationObjects'
import type { AnnotationData } from '../annotationRecords'
import { AnnotationType, isAnnotationTypeName, type Rect } from '../viewerUtils'
import type { AnnotationDictionary } from './AnnotationDictionary'
import { isReply } from './isReply'
import { getDictionary, toAnnotationData } from './toAnnotationData'

/** The annotation flags Hidden and NoView. */
const NOT_ON_SCREEN = 2 | 32

/** The records of the marks that the viewer shows: annotations first, then popups, then replies, oldest first. */
export function readPageAnnotations(
  { objects }: EngineAnnotationObjects,
  pageNumber: number,
  view: Readonly<Rect>,
): AnnotationData[] {
  const isShown = (dictionary?: AnnotationDictionary): dictionary is AnnotationDictionary => {
    if (!isAnnotationTypeName(dictionary?.Subtype?.data)) return false
    const parentKey = dictionary.Subtype.data === 'Popup' ? dictionary.Parent?.data?.ref_id : undefined
    // Whatever a popup's own flags say: some files hide the popup of a mark whose comment is to be read.
    const decisive = parentKey === undefined ? dictionary : getDictionary(objects, parentKey)
    return isAnnotationTypeName(decisive?.Subtype?.data) && !((decisive.F?.data ?? 0) & NOT_ON_SCREEN)
  }
  return Object.values(objects)
    .filter((entry): entry is EnginePageRecord => entry.Type === 'Page')
    .flatMap(({ Annots, qel_annots }) => {
      const dictionaries = [...Annots, ...qel_annots].map((key) => getDictionary(objects, key)).filter(isShown)
      return arrangeThreads(dictionaries.map((dictionary) => toAnnotationData(dictionary, pageNumber, view, objects)))
    })
}

function arrangeThreads(records: readonly AnnotationData[]): AnnotationData[] {
  const isPopup = ({ annotationType }: AnnotationData) => annotationType === AnnotationType.Popup
  const popups = records.filter(isPopup)
  const annotations = records.filter((record) => !isPopup(record) && !isReply(record))
  const popupIds = new Set(popups.map(({ id }) => id))
  const parents = new Map<string | undefined, AnnotationData>(annotations.map((record) => [record.id, record]))

  // a reply is shown in its parent's popup: when that is gone, it has nowhere to appear
  const replies = records.filter(isReply).filter(({ inReplyTo }) => {
    const popupId = parents.get(inReplyTo)?.popupId
    return !popupId || popupIds.has(popupId)
  })
  for (const { id, inReplyTo } of replies) {
    const parent = parents.get(inReplyTo)
    if (parent) parent.replyIds = [...new Set([...(parent.replyIds ?? []), id])]
  }
  replies.sort((a, b) => (a.modificationDate ?? 0) - (b.modificationDate ?? 0))
  return [...annotations, ...popups, ...replies]
}
