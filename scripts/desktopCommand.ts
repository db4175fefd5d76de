import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from './paths.ts'

/** Node's arguments for running an application on the desktop layer, from the project's root. */
export const DESKTOP_LAYER = ['--import', 'tsx', join(ROOT, 'platform/desktop/run.ts')]

/** What runs the client: Electron where its binary is installed, else the desktop layer over Chromium. */
export function desktopCommand(): { command: string; args: string[] } {
  // not by importing the package, which would try to download the binary
  const electron = join(ROOT, 'node_modules/electron')
  const pathFile = join(electron, 'path.txt')
  const binary = existsSync(pathFile) && join(electron, 'dist', readFileSync(pathFile, 'utf8').trim())
  return binary && existsSync(binary)
    ? { command: binary, args: [] }
    : { command: process.execPath, args: DESKTOP_LAYER }
}
