import 'vitest'
import type { BuildSettings } from '@/base/env'

declare module 'vitest' {
  interface ProvidedContext {
    buildSettings: BuildSettings
    /** End-to-end tests only: the folder that the client was built into, with main, bridge, renderer and web. */
    dist: string
  }
}
