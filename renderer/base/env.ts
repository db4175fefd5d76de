/** Environment variables of the build, with a word on those that somebody may want to set. */
export const BUILD_SETTING_NAMES = [
  /** The edition, as `session/edition.ts` lists them. */
  'APP_DIST',
  /** "Test" has links lead to the maker's test sites. */
  'APP_DIST_ENV',
  /** The title of the window. */
  'APP_TITLE',
  'APP_FAVICON',
  'APP_IS_DESKTOP',
  /** "sambro" signs in by QR code, anything else by account. */
  'APP_CUSTOM_ROUTE',
  /** The comparison server that the desktop client calls, with a slash at its end. */
  'APP_CLIENT_SERVER',
  /** The one that `npm run dev` passes the pages' calls on to. */
  'APP_PROXY_TARGET',
  'APP_CLIENT_OFFICIAL_WEBSITE',
  'APP_STRAPI_SERVER',
  'APP_STRAPI_TOKEN',
  /** "jp" for Japanese. */
  'APP_LANGUAGE',
  /** CSS colours of the marks: of the selected difference and of the others, in PDFs and in what is shown as HTML. */
  'APP_HIGHLIGHT_COLOR',
  'APP_HIGHLIGHT_NOT_ACTIVE_COLOR',
  'APP_HTML_HIGHLIGHT_COLOR',
  'APP_HTML_HIGHLIGHT_NOT_ACTIVE_COLOR',
  /** Any value reports errors of the pages to the endpoint below. */
  'ENABLE_ERROR_TRACK',
  'ERROR_TRACK_ENDPOINT',
  /** Whom the user agreement names. */
  'APP_CONTACT_PHONE',
  'APP_CONTACT_EMAIL',
  'APP_INVOICE_EMAIL',
  'APP_CHATBOT_SERVER',
  /** The name of the route that opens first. */
  'DEFAULT_ROUTE',
  'DUMAREL_SYS',
  /** "true" leaves annotations, or the selection of text, out of the viewer. */
  'SDK_DISABLE_ANNOTATION',
  'SDK_DISABLE_TEXT_SELECTION',
  /** The server's cipher keys. */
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
