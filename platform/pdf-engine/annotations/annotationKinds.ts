/** PDFium's numbers for the kinds that the viewer draws, edits and hands back. */
export const VIEWER_KINDS = new Map([
  ['Text', 1],
  ['Link', 2],
  ['Line', 4],
  ['Square', 5],
  ['Polygon', 7],
  ['PolyLine', 8],
  ['Highlight', 9],
  ['Underline', 10],
  ['StrikeOut', 12],
  ['Stamp', 13],
  ['Ink', 15],
  ['Popup', 16],
])

/** PDF has no table annotation: one is stored as a Square with this key set to "Table". */
export const OWN_SUBTYPE_KEY = 'QELSubtype'
export const TABLE = 'Table'

// The position in each list is PDFium's number for the name.
export const BORDER_STYLES = ['', 'S', 'D', 'B', 'I', 'U']
export const LINE_ENDINGS = 'None Square Circle Diamond OpenArrow ClosedArrow Butt ROpenArrow RClosedArrow Slash'.split(
  ' ',
)
export const NOTE_ICONS = ['Comment', 'Key', 'Note', 'Help', 'NewParagraph', 'Paragraph', 'Insert']
export const REPLY_TYPES = ['', 'R', 'Group']

export const TEXT_KEYS = ['M', 'CreationDate', 'T', 'Contents', 'Subj', 'RC', 'NM', 'QELGrid']
export const LINK_KEYS = ['Popup', 'Parent', 'IRT']
export const STROKE_COLOR = 0

/** Whether the viewer draws this kind. A stamp's picture, often a party's seal, has to be part of the page image. */
export function isDrawnByViewer(kind: number): boolean {
  return kind !== VIEWER_KINDS.get('Stamp') && [...VIEWER_KINDS.values()].includes(kind)
}

/** Whether the viewer made this id. It is kept in the annotation's NM entry, and so survives saving. */
export function isViewerId(id: string): boolean {
  return /^(ann|qel)_/.test(id)
}
