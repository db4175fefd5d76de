// The drawings work in CSS pixels of the upright page (see `Paragraph`). The renderer turns them into the view.

/** The paddings and the border are repeated in the style sheet. */
export const PROOFREAD_MARK_STYLE = {
  COLOR: '#E6492D',
  /** How much higher a frame is than its text. */
  TEXT_RECT_HEIGHT_DELTA: 4,
  RECT_RADIUS: 4,
  /** The straight stretch that a rounded corner replaces on each side. */
  ARC_POINT_OFFSET: 6,
  ADDED_TEXT_CONTAINER_VERTICAL_PADDING: 2,
  ADDED_TEXT_CONTENT_VERTICAL_PADDING: 2,
  ADDED_TEXT_CONTENT_HORIZONTAL_PADDING: 6,
  ADDED_TEXT_CONTENT_BORDER: 1,
} as const
