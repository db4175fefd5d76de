import { isDiskFull } from '@platform/service/base/diskFull.ts'
import { StartFailure } from '@platform/service/base/StartFailure.ts'
import { type Service, startService } from '@platform/service/startService.ts'
import { buildSettings } from './buildSettings.ts'
import type { CommandLine } from './commandLine.ts'

function explain(error: unknown, port: number): string | undefined {
  if (error instanceof StartFailure) return error.message
  if (isDiskFull(error)) return 'There is no room left on the disk with the data folder.'
  if (!(error instanceof Error && 'code' in error && 'port' in error)) return undefined
  const advice = 'Another port is chosen with --port.'
  if (error.code === 'EADDRINUSE') return `Port ${port} is in use. Is the service running already? ${advice}`
  // Windows sets ranges of ports aside for its virtual machines
  if (error.code === 'EACCES') return `The system keeps port ${port} to itself. ${advice}`
}

function showAdminPassword(password: string) {
  console.error(`The administrator signs in as "admin" with the password ${password}, which is not shown again.`)
}

/** Starts the service as the command line asks, or ends the process saying why it cannot. */
export async function startFromCommandLine(
  { port, dataDir, config, scanAs }: CommandLine,
  pagesDir?: string,
): Promise<Service> {
  const { APP_DIST: edition, MY_KEY: dataKey } = buildSettings()
  const asked = { port, dataDir, config, scanAs, edition, dataKey, pagesDir }
  try {
    return await startService({ ...asked, showAdminPassword, log: console.log })
  } catch (error) {
    const reason = explain(error, port)
    if (!reason) throw error
    console.error(reason)
    process.exit(1)
  }
}
