import type { CommandLine } from '@scripts/commandLine'
import { type Service, startService } from './startService'

/** Starts the service as the command line asks, or ends the process saying why it cannot. */
export async function startFromCommandLine(
  { port, dataDir, config }: CommandLine,
  pagesDir?: string,
): Promise<Service> {
  try {
    return await startService({ port, dataDir, config, pagesDir, log: console.log })
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'EADDRINUSE')) throw error
    console.error(`Port ${port} is in use. Is the service running already? Another port is chosen with --port.`)
    process.exit(1)
  }
}
