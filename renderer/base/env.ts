export const BUILD_SETTING_NAMES = [
  'APP_DIST',
  'APP_DIST_ENV',
  'APP_TITLE',
  'APP_FAVICON',
  'APP_IS_DESKTOP',
  'APP_CUSTOM_ROUTE',
  'APP_CLIENT_SERVER',
  'APP_PROXY_TARGET',
  'APP_CLIENT_OFFICIAL_WEBSITE',
  'APP_STRAPI_SERVER',
  'APP_STRAPI_TOKEN',
  'APP_LANGUAGE',
  'APP_HIGHLIGHT_COLOR',
  'APP_HIGHLIGHT_NOT_ACTIVE_COLOR',
  'APP_HTML_HIGHLIGHT_COLOR',
  'APP_HTML_HIGHLIGHT_NOT_ACTIVE_COLOR',
  'ENABLE_ERROR_TRACK',
  'ERROR_TRACK_ENDPOINT',
  'APP_CONTACT_PHONE',
  'APP_CONTACT_EMAIL',
  'APP_INVOICE_EMAIL',
  'APP_CHATBOT_SERVER',
  'DEFAULT_ROUTE',
  'DUMAREL_SYS',
  'SDK_DISABLE_ANNOTATION',
  'SDK_DISABLE_TEXT_SELECTION',
  'MY_KEY',
  'SECRET_KEY',
  'APP_CIPHER_MODULE',
  'APP_TEST_HOST_PATTERN',
  'APP_HELP_CENTER',
  'APP_TEST_HELP_CENTER',
  'APP_WEB_SERVICE',
  'APP_TEST_WEB_SERVICE',
] as const

export type BuildSettingName = (typeof BUILD_SETTING_NAMES)[number]
export type BuildSettings = Partial<Record<BuildSettingName, string>>

/** Lies beside the built pages. It runs ahead of the page's script, and of the main process's. */
export const SETTINGS_FILE = 'build-settings.js'

declare global {
  /** Written by the build into `SETTINGS_FILE`. */
  var BUILD_SETTINGS: Readonly<BuildSettings> | undefined
}

/** The value of a build setting, or nothing when this build leaves it unset. */
export function env(name: BuildSettingName): string | undefined {
  return globalThis.BUILD_SETTINGS?.[name]
}
