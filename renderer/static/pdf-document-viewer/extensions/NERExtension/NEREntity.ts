import type { Rect } from '@viewer/core/viewerUtils'

/** A name that the host has recognised on a page. Further fields of the host's come back with a click. */
export interface NEREntity {
  /** In points of the unrotated page, origin top left. */
  rect: Rect
  fullName: string
  desc?: string
}
