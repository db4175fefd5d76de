import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { groupBy, mapValues, minBy } from 'lodash-es'

export type DocumentId = number | string
export type MarkId = number | string

/** In points of the unrotated page, origin top left. */
export interface MarkBox {
  left: number
  top: number
  right: number
  bottom: number
}

export interface ContainerMark {
  id: MarkId
  docId: DocumentId
  /** A square unless given. */
  type?: AnnotationType
  customType?: string
  tags?: string[]
  /** Page indexes, from 0. The container goes to the first. */
  pages: number[]
  /** By page index. */
  boxes?: Record<number, MarkBox[]>
}

/** Marks that belong together, as a rule one of the main document and its counterparts. */
export interface MarkCorrelation {
  id: MarkId
  marks: ContainerMark[]
}

export type MarkItem = ContainerMark | MarkCorrelation

/** The record of one box of a mark. */
export interface MarkAnnotation extends AnnotationData {
  markId: MarkId
  docId: DocumentId
}

export function marksToAnnotations(marks: readonly ContainerMark[]): MarkAnnotation[] {
  return marks.flatMap((mark) =>
    Object.entries(mark.boxes ?? {}).flatMap(([pageIndex, boxes]) => {
      const rects = boxes.map(({ left, top, right, bottom }): Rect => [left, top, right, bottom])
      return rects.map((rect) => toRecord(mark, Number(pageIndex) + 1, rect, rects))
    }),
  )
}

function toRecord(mark: ContainerMark, pageNumber: number, rect: Rect, rects: Rect[]): MarkAnnotation {
  const { id: markId, docId, type = AnnotationType.Square, customType = '', tags = [] } = mark
  return {
    id: [docId, pageNumber, markId, rect.join('')].join('@'),
    markId,
    docId,
    rect,
    rects,
    annotationType: type,
    customType,
    pageNumber,
    tags,
    titleObj: { str: '', dir: 'ltr' },
    contentsObj: { str: '', dir: 'ltr' },
    modificationDate: 0,
    creationDate: new Date().toDateString(),
    dataset: [{ key: 'markId', value: markId }],
  }
}

/** The marks of all documents of a container. Every view is worked out anew, so it follows `data` at once. */
export class DataStore {
  constructor(public data: MarkItem[] = []) {}

  add(items: readonly MarkItem[]): void {
    this.data = [...this.data, ...items]
  }

  get marks(): ContainerMark[] {
    return this.data.flatMap((item) => ('marks' in item ? item.marks : item))
  }

  get annotations(): MarkAnnotation[] {
    return marksToAnnotations(this.marks)
  }

  get marksGroupedByDocId(): Record<string, ContainerMark[]> {
    return groupBy(this.marks, 'docId')
  }

  get annotationsGroupedByDocId(): Record<string, MarkAnnotation[]> {
    return groupBy(this.annotations, 'docId')
  }

  get annotationsGroupedByDocIdAndPage(): Record<string, Record<string, MarkAnnotation[]>> {
    return mapValues(this.annotationsGroupedByDocId, (records) => groupBy(records, 'pageNumber'))
  }

  /** The first record of the lowest page. */
  getFirstAnnotations(docId: DocumentId): MarkAnnotation | undefined {
    return minBy(this.getAnnotations(docId), 'pageNumber')
  }

  /** Each further argument narrows the answer. Pages count from 1. */
  getAnnotations(docId?: DocumentId, page?: number, markId?: MarkId): MarkAnnotation[] {
    if (docId === undefined) return this.annotations
    const marks = this.marks.filter((mark) => String(mark.docId) === String(docId))
    if (page === undefined) return marksToAnnotations(marks)
    // Asked for every page that is drawn, so the marks of other pages are not turned into records.
    const onPage = marks.filter((mark) => mark.boxes?.[page - 1] && (markId === undefined || mark.id === markId))
    return marksToAnnotations(onPage).filter(({ pageNumber }) => pageNumber === page)
  }

  getCorrelationsByMarkId(markId: MarkId | undefined): MarkCorrelation[] {
    return this.data.filter((item) => 'marks' in item).filter(({ marks }) => marks.some(({ id }) => id === markId))
  }

  getDataById(id: MarkId): MarkItem[] {
    return this.data.filter((item) => item.id === id)
  }
}
