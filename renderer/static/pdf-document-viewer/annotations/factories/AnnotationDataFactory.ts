/*
 * Makes annotation records from a rectangle, from the current drawing tool or from a finished
 * widget. A type name is first resolved to a kind, the common fields are filled in, and the kind
 * then decides the record class. Drawings and plain creation go through `createFromRect` to
 * `createShape`; `fromWidget` handles text markup and tables itself and leaves the other kinds to
 * `createShape`. Nothing is stored here, so the caller must keep the record and deal with null.
 */
import {
  AnnotationData,
  type AnnotationFields,
  type DirectedText,
  HighlightAnnotationData,
  InkAnnotationData,
  LineAnnotationData,
  PolygonAnnotationData,
  PolyLineAnnotationData,
  readInkLists,
  StrikeOutAnnotationData,
  TextAnnotationData,
  TextDiffAnnotationData,
  UnderlineAnnotationData,
} from '@viewer/core/annotationRecords'
import { AnnotationType, isAnnotationTypeName, type Rect } from '@viewer/core/viewerUtils'
import type { AuthorInfo } from '../AnnotationService'
import type { CustomAnnotClass } from '../customTypes/CustomAnnotConfig'
import type { WidgetData } from '../WidgetParameters'

export interface DataFactoryApplication {
  readonly customAnnotClassMap: ReadonlyMap<string, Pick<CustomAnnotClass, 'ParentType'>>
}

/**
 * An unregistered custom type has no `annotationType`, and that is what ends in null.
 */
interface Kind {
  annotationType?: AnnotationType
  customType?: string
}

/** Makes new records. `type` is always the name of a kind or of a custom type; one it cannot place gives null. */
export class AnnotationDataFactory {
  readonly pageNumber: number

  constructor({ pageNumber }: { pageNumber: number }) {
    this.pageNumber = pageNumber
  }

  /**
   * `parentType` counts for custom names alone and is not looked up here, so a custom name without
   * it gives null.
   */
  create(type: string, parentType: AnnotationType | undefined, rect: Rect, author: AuthorInfo): AnnotationData | null {
    return createFromRect(resolveKind(type, parentType), commonFields(rect, this.pageNumber, author))
  }

  /** The record from which a drawing gesture starts. It has no author: the finished widget gets a record of its own. */
  static fromRect(
    app: DataFactoryApplication & { readonly currentAnnotType?: string | null },
    rect: Rect,
    pageNumber: number,
  ): AnnotationData | null {
    return createFromRect(resolveRegistered(app, app.currentAnnotType ?? ''), commonFields(rect, pageNumber, {}))
  }

  static fromWidget(app: DataFactoryApplication, widget: WidgetData, author: AuthorInfo): AnnotationData | null {
    // The custom type goes first because such a widget also carries its parent's `subtype`.
    // Resolving 'Polygon' instead of 'zone' would lose the custom type.
    const kind = resolveRegistered(app, widget.customType || widget.subtype || '')
    const fields = commonFields(widget.rect, widget.pageNumber, author)
    const { quadPoints, subj } = widget
    switch (kind.annotationType) {
      case AnnotationType.Highlight:
        return new HighlightAnnotationData({ ...fields, quadPoints, subj })
      case AnnotationType.Underline:
        return new UnderlineAnnotationData({ ...fields, quadPoints })
      case AnnotationType.StrikeOut:
        return new StrikeOutAnnotationData({ ...fields, quadPoints })
      case AnnotationType.Table: {
        const { hLines, vLines, spanCellData } = widget
        // `createShape` can make a table too, but would leave out its lines and cell data.
        const table = new AnnotationData(fields, AnnotationType.Table, kind.customType)
        return Object.assign(table, { hLines, vLines, spanCellData })
      }
      default:
        return createShape(kind, fields, widget)
    }
  }
}

/**
 * 'Square' gives the kind `Square` whatever the parent is; 'zone' with the parent `Polygon` gives
 * `Polygon` with the custom type 'zone'.
 */
function resolveKind(type: string, parentType?: AnnotationType): Kind {
  return isAnnotationTypeName(type)
    ? { annotationType: AnnotationType[type] }
    : { annotationType: parentType, customType: type }
}

function resolveRegistered(app: DataFactoryApplication, type: string): Kind {
  return resolveKind(type, app.customAnnotClassMap.get(type)?.ParentType)
}

function leftToRight(str = ''): DirectedText {
  return { str, dir: 'ltr' }
}

/**
 * The text objects are new for every record, while the rectangle is handed on without a copy.
 */
function commonFields(rect: Rect, pageNumber: number, { author, authorID }: AuthorInfo): AnnotationFields {
  return { rect, pageNumber, titleObj: leftToRight(author), contentsObj: leftToRight(), authorID }
}

/** Every shape begins at the rectangle's first corner. */
function createFromRect(kind: Kind, fields: AnnotationFields): AnnotationData | null {
  // From [10, 20, 10, 20] this offers a line with those coordinates, a stroke with the point 10,
  // 20 and one vertex at 10, 20; `createShape` uses what fits the kind. Ink gets a rectangle of
  // zeros, but its stroke still holds the point. The line's coordinates are a copy, so that they
  // do not share an array with the rectangle.
  const { rect } = fields
  const [x, y] = rect
  return createShape(kind, kind.annotationType === AnnotationType.Ink ? { ...fields, rect: [0, 0, 0, 0] } : fields, {
    lineCoordinates: [...rect],
    inkLists: [[{ x, y }]],
    vertices: [[x, y]],
  })
}

function createShape(
  { annotationType, customType }: Kind,
  fields: AnnotationFields,
  { lineCoordinates, inkLists, vertices }: Partial<AnnotationData>,
): AnnotationData | null {
  // `Text`, `Line`, `Ink` and `TextDiff` are made without the custom type, in keeping with
  // `ELEMENT_KINDS`, which has no custom classes for them.
  switch (annotationType) {
    case AnnotationType.Square:
    case AnnotationType.SelectText:
    case AnnotationType.Table:
      return new AnnotationData(fields, annotationType, customType)
    case AnnotationType.Text:
      return new TextAnnotationData(fields)
    case AnnotationType.Line:
      return new LineAnnotationData({ ...fields, lineCoordinates })
    case AnnotationType.Ink:
      // The record ends up with its strokes as JSON text, for example `[[{"x":10,"y":20}]]`.
      return new InkAnnotationData({ ...fields, inkLists: readInkLists({ inkLists }) })
    case AnnotationType.TextDiff:
      return new TextDiffAnnotationData(fields)
    case AnnotationType.Polygon:
      return new PolygonAnnotationData({ ...fields, vertices }, customType)
    case AnnotationType.PolyLine:
      return new PolyLineAnnotationData({ ...fields, vertices }, customType)
    default:
      // Text markup lands here when it comes from a rectangle, as does a custom type without a
      // parent.
      return null
  }
}
