import type { EngineAnnotationObjects, EnginePageRecord } from '@engine/EngineAnnotationObjects'
import type { AnnotationDictionary } from '@viewer/core/annotationObjects'
import { getDictionary } from '@viewer/core/annotationObjects/toAnnotationData'
import { isViewerId, toEngineNumber } from '@viewer/core/viewerUtils'

const FLAG = { hidden: 2, print: 4, noView: 32 }

/**
 * Whether other programs would leave a mark of the viewer's off the paper, for want of the Print flag. Comments' cards
 * and replies don't belong there, nor does what is hidden. The marks of others have the flags that their authors chose.
 */
function isUnprinted({ ID, F, Subtype, IRT }: AnnotationDictionary): boolean {
  const isComment = Subtype?.data === 'Popup' || (Subtype?.data === 'Text' && IRT !== undefined)
  return isViewerId(String(ID)) && !isComment && ((F?.data ?? 0) & (FLAG.hidden | FLAG.print | FLAG.noView)) === 0
}

/** The numbers of the pages with marks that need the Print flag, which an earlier export may have left without it. */
export function findUnprintedPages({ objects }: EngineAnnotationObjects): number[] {
  const needsFlag = (id: string) => {
    const dictionary = getDictionary(objects, id)
    return dictionary !== undefined && isUnprinted(dictionary)
  }
  return Object.values(objects)
    .filter((entry): entry is EnginePageRecord => entry.Type === 'Page')
    .filter(({ Annots, qel_annots }) => [...Annots, ...qel_annots].some(needsFlag))
    .map(({ page }) => page + 1)
}

/** Flags the viewer's marks so that other programs print them too. */
export function addPrintFlags({ objects }: EngineAnnotationObjects): void {
  for (const id of Object.keys(objects)) {
    const dictionary = getDictionary(objects, id)
    if (dictionary && isUnprinted(dictionary)) dictionary.F = toEngineNumber((dictionary.F?.data ?? 0) | FLAG.print)
  }
}
