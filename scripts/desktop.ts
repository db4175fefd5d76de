import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { buildSettings, DEFAULT_SETTINGS } from './buildSettings.ts'
import { desktopCommand } from './desktopCommand.ts'
import { DIST, ROOT } from './paths.ts'

/** Nothing when the client is built for another server, or when `npm start` or a first client runs the service. */
async function startLocalService() {
  const address = DEFAULT_SETTINGS.APP_CLIENT_SERVER
  if (buildSettings().APP_CLIENT_SERVER !== address) return undefined
  if (await fetch(address, { method: 'HEAD' }).catch(() => false)) return undefined
  const { startFromCommandLine } = await import('@platform/service/startFromCommandLine.ts')
  // with the browser's pages, which the client's share links lead to
  return startFromCommandLine(join(DIST, 'web'))
}

const service = await startLocalService()
const { command, args } = desktopCommand()
const client = spawn(command, [...args, ROOT, `--user-data-dir=${join(ROOT, '.cache/desktop')}`], {
  cwd: ROOT,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => client.kill(signal))
const [code] = await once(client, 'exit')
await service?.close()
process.exit(code ?? 1)
