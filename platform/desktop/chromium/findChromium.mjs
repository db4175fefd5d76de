import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const COMMANDS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome.exe']

const { PROGRAMFILES = '', LOCALAPPDATA = '' } = process.env
/** Where Windows and macOS have it, which put no browser on the PATH. */
const INSTALLED = [
  join(PROGRAMFILES, 'Google/Chrome/Application/chrome.exe'),
  join(LOCALAPPDATA, 'Google/Chrome/Application/chrome.exe'),
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
]

/**
 * The Chromium named by the setting `CHROMIUM`, else the first one on the PATH, else the installed one.
 * Plain JavaScript, because the set-up script needs it before anything is installed.
 * @returns {string | undefined}
 */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  return COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)))
    .concat(INSTALLED)
    .find(existsSync)
}
