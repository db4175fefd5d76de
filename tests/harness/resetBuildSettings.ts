import { afterEach, inject } from 'vitest'
import type { BuildSettings } from '@/session/env'

declare module 'vitest' {
  interface ProvidedContext {
    buildSettings: BuildSettings
  }
}

function reset() {
  globalThis.BUILD_SETTINGS = inject('buildSettings')
}

reset()
afterEach(reset)
