import { type FramePlace, isOwnFrame } from './isOwnFrame'

interface WindowContents {
  mainFrame: FramePlace
}

/** What Electron tells of a request. The referrer is of no use: the private scheme sends none. */
export interface RequestDetails {
  url: string
  initiatorOrigin?: string
  frame?: FramePlace | null
  webContents?: WindowContents
}

interface Client {
  ownOrigin: string
  /** The origins of the servers that this build is configured for. */
  servers: readonly string[]
  mainWindow?: { webContents: WindowContents }
}

/** Whether one of our own pages or their workers asks one of our own servers. */
export function needsSession(request: RequestDetails, { ownOrigin, servers, mainWindow }: Client): boolean {
  if (!servers.includes(new URL(request.url).origin)) return false
  if (request.initiatorOrigin !== undefined && request.initiatorOrigin !== ownOrigin) return false
  // a worker's request may name neither its frame nor its window
  const frame = request.frame ?? (request.webContents ?? mainWindow?.webContents)?.mainFrame
  return frame !== undefined && isOwnFrame(frame, ownOrigin)
}
