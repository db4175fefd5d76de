import { BUILD_SETTING_NAMES, type BuildSettings } from '../renderer/base/env.ts'

/** Where `npm start` and `npm run desktop` run the local service. */
export const LOCAL_PORT = 8417
export const localService = (port = LOCAL_PORT) => `http://127.0.0.1:${port}/tavrelle/`

export const DEFAULT_SETTINGS = {
  APP_DIST: 'SAMBRO',
  APP_TITLE: 'Tavrelle-文档智能比对',
  APP_FAVICON: 'favicon.ico',
  APP_CUSTOM_ROUTE: 'sambro',
  APP_CLIENT_SERVER: localService(),
  APP_PROXY_TARGET: localService(),
  // The body cipher's keys as the local service knows them; a build for another server sets that server's.
  MY_KEY: 'LocalDataKey015',
  SECRET_KEY: 'localwrappingkey0123456789abcdef',
} satisfies BuildSettings

/** The settings of one build: the defaults, then environment variables of the same names, then `overrides`. */
export function buildSettings(overrides: BuildSettings = {}): BuildSettings {
  const given = BUILD_SETTING_NAMES.filter((name) => name in process.env).map((name) => [name, process.env[name]])
  const settings: BuildSettings = { ...DEFAULT_SETTINGS, ...Object.fromEntries(given), ...overrides }
  // The local service, on whichever port, also plays the servers on the maker's web site.
  const localOrigin = /^(http:\/\/(?:127\.0\.0\.1|localhost):\d+\/)tavrelle\/$/.exec(
    settings.APP_CLIENT_SERVER ?? '',
  )?.[1]
  return localOrigin ? { APP_CLIENT_OFFICIAL_WEBSITE: localOrigin, ...settings } : settings
}

export { SETTINGS_FILE } from '../renderer/base/env.ts'

export function settingsScript(settings: BuildSettings): string {
  return `globalThis.BUILD_SETTINGS = Object.freeze(${JSON.stringify(settings, null, 2)})\n`
}
