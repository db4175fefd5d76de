import 'vitest'
import type { BuildSettings } from '@/base/env'

declare module 'vitest' {
  interface ProvidedContext {
    buildSettings: BuildSettings
    /** For the option `workerBundle` of the local service. */
    workerBundle: string
    /** End-to-end tests only: the folder that the client was built into, with main, bridge, renderer and web. */
    dist: string
  }
}
