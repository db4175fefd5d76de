import { join } from 'node:path'
import { buildIfStale } from './buildIfStale.ts'
import { localService } from './buildSettings.ts'
import { readCommandLine } from './commandLine.ts'
import { DIST } from './paths.ts'
import { runDesktopClient } from './runDesktopClient.ts'

const commandLine = readCommandLine()
const address = localService(commandLine.port)
// the server's address is built into the client
process.env.APP_CLIENT_SERVER ??= address
await buildIfStale()

/** Nothing when the client is built for another server, or when `npm start` or a first client runs the service. */
async function startLocalService() {
  if (process.env.APP_CLIENT_SERVER !== address) return undefined
  if (await fetch(address, { method: 'HEAD' }).catch(() => false)) return undefined
  const { startFromCommandLine } = await import('./startFromCommandLine.ts')
  // with the browser's pages, which the client's share links lead to
  return startFromCommandLine(commandLine, join(DIST, 'web'))
}

const service = await startLocalService()
if (!service && (commandLine.scanAs || Object.keys(commandLine.config).length > 0)) {
  console.error('--set and --scan-as have no effect: the server is not started by this command.')
}
const code = await runDesktopClient(commandLine)
await service?.close()
process.exit(code)
