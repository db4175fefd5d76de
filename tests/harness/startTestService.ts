import type { ServiceOptions } from '@platform/service/ServiceOptions'
import { startService } from '@platform/service/startService'
import type { Account } from '@platform/service/storage/Account'
import { DEFAULT_SETTINGS } from '@scripts/buildSettings'
import { inject, onTestFinished } from 'vitest'
import { ApiClient } from './ApiClient'
import { temporaryFolder } from './temporaryFolder'

/** A service of the running test's own, empty and on a free port, with the local user signed in as `api`. */
export async function startTestService(options: Partial<ServiceOptions> = {}) {
  const dataDir = options.dataDir ?? temporaryFolder()
  const service = await startService({
    dataKey: DEFAULT_SETTINGS.MY_KEY,
    scanDelay: 0,
    account: { name: 'local', password: 'local' },
    adminPassword: 'admin',
    workerBundle: inject('workerBundle'),
    ...options,
    dataDir,
  })
  onTestFinished(() => service.close())
  return {
    ...service,
    dataDir,
    api: await new ApiClient(service.url).signIn(),
    /** A client in the session of "admin", or of an ordinary user of any other name, who is made if need be. */
    signInAs(name: string, profile: Partial<Account['profile']> = {}) {
      if (!service.accounts.findByName(name)) service.accounts.create({ origin_id: name, ...profile }, name)
      return new ApiClient(service.url).signIn(name)
    },
  }
}

export type TestService = Awaited<ReturnType<typeof startTestService>>
