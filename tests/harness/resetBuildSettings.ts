import { afterEach, inject } from 'vitest'

function reset() {
  globalThis.BUILD_SETTINGS = inject('buildSettings')
}

reset()
afterEach(reset)
