import { AnnotationType } from '../viewerUtils'
import { AnnotationData, type AnnotationFields, type InkStroke } from './AnnotationData'

export const INK_COLOR: readonly number[] = [200, 133, 218]

export class InkAnnotationData extends AnnotationData {
  declare inkLists: string

  constructor(fields: AnnotationFields & { inkLists: InkStroke[] }) {
    super(fields, AnnotationType.Ink)
    this.subj = 'Ink'
    this.color = [...INK_COLOR]
    this.inkLists = JSON.stringify(fields.inkLists)
  }
}

/** The strokes of a record, whether it holds them as JSON text or as a list. */
export function readInkLists({ inkLists }: Pick<AnnotationData, 'inkLists'>): InkStroke[] {
  const strokes: unknown = typeof inkLists === 'string' ? JSON.parse(inkLists) : inkLists
  if (!Array.isArray(strokes)) throw new TypeError('An Ink annotation needs a list of strokes')
  return strokes
}
