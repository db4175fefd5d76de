import type { ServiceOptions } from '@platform/service/ServiceOptions'
import { startService } from '@platform/service/startService'
import { onTestFinished } from 'vitest'
import { ApiClient } from './ApiClient'
import { temporaryFolder } from './temporaryFolder'

/** A service of the running test's own, empty and on a free port, with a signed-in `api`. */
export async function startTestService(options: Partial<ServiceOptions> = {}) {
  const dataDir = options.dataDir ?? temporaryFolder()
  const service = await startService({
    scanDelay: 0,
    account: { name: 'local', password: 'local' },
    ...options,
    dataDir,
  })
  onTestFinished(() => service.close())
  return { ...service, dataDir, api: await new ApiClient(service.url).signIn() }
}

export type TestService = Awaited<ReturnType<typeof startTestService>>
