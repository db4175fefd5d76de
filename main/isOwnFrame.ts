/** What tells whose a frame is. */
export interface FramePlace {
  origin: string
  parent: FramePlace | null
}

/** Our page inside a foreign one is not ours: with web security off, the foreign page could reach into it. */
export function isOwnFrame(frame: FramePlace, ownOrigin: string): boolean {
  return frame.origin === ownOrigin && (!frame.parent || isOwnFrame(frame.parent, ownOrigin))
}
