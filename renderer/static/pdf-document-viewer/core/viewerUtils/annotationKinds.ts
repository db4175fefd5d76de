/** The kinds of annotation. Records store the number; engine dictionaries and menus use the name. */
export enum AnnotationType {
  Text = 1,
  Link = 2,
  Line = 4,
  Square = 5,
  Polygon = 7,
  PolyLine = 8,
  Highlight = 9,
  Underline = 10,
  StrikeOut = 12,
  Stamp = 13,
  Ink = 15,
  Popup = 16,
  Table = 27,
  SelectText = 28,
  Null = 29,
  TextDiff = 101,
}

export type AnnotationTypeName = keyof typeof AnnotationType

/** PDF's border styles: solid, dashed, beveled, inset, underline. */
export enum BorderStyle {
  S = 1,
  D = 2,
  B = 3,
  I = 4,
  U = 5,
}

export const BuiltinCustomType = {
  /** The rectangle that marks a text block for editing in place. It has no resize handles. */
  PDF_VIEWER_EDIT_TEXT_RECT: 'pdf-viewer-edit-text-rect',
} as const

export const BuiltinWidgetId = {
  PDF_VIEWER_EDIT_TEXT_RECT_ID: 'pdf-viewer-edit-text-rect-ui-manager',
} as const

/** Kinds that are no PDF annotations: a page lists them under `qel_annots`, not under `Annots`. */
export const TABLE_TYPES: readonly number[] = [AnnotationType.Table]

/** Kinds that get no popup when they are made from a drawn widget. */
export const NO_POPUP_TYPES: readonly number[] = [AnnotationType.SelectText, AnnotationType.TextDiff]

export function isTableType(annotationType: number): boolean {
  return TABLE_TYPES.includes(annotationType)
}

export function isAnnotationTypeName(name: unknown): name is AnnotationTypeName {
  return typeof name === 'string' && typeof Reflect.get(AnnotationType, name) === 'number'
}
