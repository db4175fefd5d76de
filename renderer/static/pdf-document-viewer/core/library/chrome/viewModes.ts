/** Scroll mode, spread mode or sidebar view when nobody has chosen one. */
export const UNKNOWN_MODE = -1

export const SidebarView = { UNKNOWN: UNKNOWN_MODE, NONE: 0, THUMBS: 1, OUTLINE: 2, ATTACHMENTS: 3, LAYERS: 4 } as const
export const CursorTool = { SELECT: 0, HAND: 1 } as const

// The numbers of the next three are those of the library's page viewer.
export const ScrollMode = { UNKNOWN: UNKNOWN_MODE, VERTICAL: 0, HORIZONTAL: 1, WRAPPED: 2, PAGE: 3 } as const
export const SpreadMode = { UNKNOWN: UNKNOWN_MODE, NONE: 0, ODD: 1, EVEN: 2 } as const
export const PresentationModeState = { UNKNOWN: 0, NORMAL: 1, CHANGING: 2, FULLSCREEN: 3 } as const

/** Whether `value` is one of the choices of `modes`; "unknown" is none. */
export function isChosenMode(modes: Record<string, number>, value: number | undefined): value is number {
  return value !== undefined && value !== UNKNOWN_MODE && Object.values(modes).includes(value)
}

/** The sidebar view that a document asks for with its /PageMode. */
export function pageModeToSidebarView(pageMode: string): number {
  switch (pageMode) {
    case 'UseThumbs':
      return SidebarView.THUMBS
    case 'UseOutlines':
      return SidebarView.OUTLINE
    case 'UseAttachments':
      return SidebarView.ATTACHMENTS
    case 'UseOC':
      return SidebarView.LAYERS
    default:
      return SidebarView.NONE
  }
}

/** The spread mode that a document asks for with its /PageLayout. */
export function pageLayoutToSpreadMode(pageLayout: string): number {
  if (pageLayout === 'TwoPageLeft' || pageLayout === 'TwoColumnLeft') return SpreadMode.ODD
  if (pageLayout === 'TwoPageRight' || pageLayout === 'TwoColumnRight') return SpreadMode.EVEN
  return SpreadMode.NONE
}
