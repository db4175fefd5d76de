import { session } from 'electron'
import { type FramePlace, isOwnFrame } from './isOwnFrame'
import type { Shell } from './Shell'

/** What Electron tells of the frame that asks. */
interface Asker {
  /** The address that it has loaded, or only its origin. */
  address: string
  /** The frames that hold it, from its window's top frame down. Absent for a worker. */
  frames?: readonly (FramePlace & { url: string })[]
}

type Client = Pick<Shell, 'ownOrigin' | 'chatbotOrigin'>

const GO_FULL_SCREEN = 'fullscreen'
const COPY = 'clipboard-sanitized-write'
/** The viewers load documents straight from the server, which may stand in the user's own network or machine. */
const REACH_SERVER = ['local-network', 'local-network-access', 'loopback-network']

/** Without a say of ours, Electron lets every page use the camera, read the clipboard and start other programs. */
export function guardPermissions(shell: Shell) {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((contents, permission, decide, { requestingUrl }) =>
    decide(isGranted(permission, { address: requestingUrl, frames: contents.mainFrame.framesInSubtree }, shell)),
  )
  defaultSession.setPermissionCheckHandler((contents, permission, origin, { requestingUrl }) =>
    isGranted(permission, { address: requestingUrl ?? origin, frames: contents?.mainFrame.framesInSubtree }, shell),
  )
}

/** Goes by the frame that asks: in one window our page, a sign-in page and the chatbot's frame may follow each other. */
export function isGranted(permission: string, { address, frames = [] }: Asker, client: Client): boolean {
  const isFrom = (origin?: string) => origin !== undefined && `${address}/`.startsWith(`${origin}/`)
  if (isFrom(client.chatbotOrigin)) return permission === GO_FULL_SCREEN
  if (!isFrom(client.ownOrigin)) return false
  const asking = frames.filter(({ url }) => url === address)
  return (
    asking.every((frame) => isOwnFrame(frame, client.ownOrigin)) &&
    [GO_FULL_SCREEN, COPY, ...REACH_SERVER].includes(permission)
  )
}
