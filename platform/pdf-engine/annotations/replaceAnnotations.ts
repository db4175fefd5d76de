import { type PdfDictionary, targetOf, textOf } from '../objects/PdfValue'
import { LINK_KEYS, TABLE, VIEWER_KINDS } from './annotationKinds'
import type { PageAnnotations } from './PageAnnotations'
import { canRewrite, writeAnnotation } from './writeAnnotation'

const kindOf = (subtype = '') => VIEWER_KINDS.get(subtype === TABLE ? 'Square' : subtype)

/**
 * Makes the page's annotations of the viewer's kinds those of `wanted`, and leaves all others alone. One that stays is
 * changed in place, so that it keeps what the viewer knows nothing of: a stamp's picture, a link's target, a fill.
 * Gives whether every one could be made.
 */
export function replaceAnnotations(annotations: PageAnnotations, wanted: ReadonlyMap<string, PdfDictionary>): boolean {
  const { pdfium, handles } = annotations
  const isTheViewers = (annotation: number) => {
    const parent = handles.get(annotations.linkedKey(annotation, 'Parent') ?? '')
    return [annotation, parent ?? annotation].every((each) => kindOf(annotations.subtype(each)))
  }
  const stays = (key: string, annotation: number) => {
    const entries = wanted.get(key)
    const isSameKind = entries && textOf(entries.Subtype) === annotations.subtype(annotation)
    return isSameKind ? canRewrite(pdfium, annotation, entries) : !isTheViewers(annotation)
  }
  for (const [key] of [...handles].filter((entry) => !stays(...entry))) annotations.remove(key)

  let isComplete = true
  for (const [key, entries] of wanted) {
    // Selections and difference marks exist on the screen only.
    const kind = kindOf(textOf(entries.Subtype))
    if (!kind) continue
    const annotation = handles.get(key) ?? annotations.add(key, kind)
    if (annotation) writeAnnotation(annotations, annotation, key, entries)
    else isComplete = false
  }

  for (const [key, entries] of wanted) {
    for (const entry of LINK_KEYS) {
      const [annotation, target] = [handles.get(key), handles.get(targetOf(entries[entry]) ?? '')]
      if (annotation && target) pdfium.api.EPDFAnnot_SetLinkedAnnot(annotation, entry, target)
    }
  }
  return isComplete
}
