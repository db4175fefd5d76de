import type { BuildSettings } from '@/base/env'

/** Changes build settings, such as the edition `APP_DIST`, until the running test ends. */
export function setBuildSettings(settings: BuildSettings): void {
  globalThis.BUILD_SETTINGS = { ...globalThis.BUILD_SETTINGS, ...settings }
}
