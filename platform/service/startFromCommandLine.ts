import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { LOCAL_PORT } from '@scripts/buildSettings'
import { ROOT } from '@scripts/paths'
import { type Service, startService } from './startService'

/** Starts the service as `--port` and `--data DIR` ask, or ends the process saying why it cannot. */
export async function startFromCommandLine(pagesDir?: string): Promise<Service> {
  const { values } = parseArgs({ options: { port: { type: 'string' }, data: { type: 'string' } }, strict: false })
  const port = Number(values.port ?? LOCAL_PORT)
  const dataDir = String(values.data ?? join(ROOT, '.data'))
  try {
    return await startService({ port, dataDir, pagesDir, log: console.log })
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'EADDRINUSE')) throw error
    console.error(`Port ${port} is in use. Is the service running already? Another port is chosen with --port.`)
    process.exit(1)
  }
}
