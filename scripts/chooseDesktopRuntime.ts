import { type SpawnSyncOptions, spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { findElectron } from './findElectron.ts'
import { ROOT } from './paths.ts'

/** Node's arguments for running an application on the desktop layer, from the project's root. */
export const DESKTOP_LAYER = ['--import', 'tsx', join(ROOT, 'platform/desktop/run.ts')]

type Options = Partial<Parameters<typeof findElectron>[0]> & { chromium?: boolean }

/** What runs the client: Electron where it can be had, else the desktop layer over Chromium. Says which in one line. */
export function chooseDesktopRuntime({ chromium, say = console.log, ...search }: Options) {
  const onChromium = { isElectron: false, command: process.execPath, args: DESKTOP_LAYER }
  if (chromium) {
    say('Running on Chromium, as --chromium asks.')
    return onChromium
  }
  const { binary, reason } = findElectron({ folder: join(ROOT, 'node_modules/electron'), say, ...search })
  if (binary === undefined) {
    say(`Running on Chromium: ${reason}. To try again: npx install-electron`)
    return onChromium
  }
  // Electron refuses to start as root with its sandbox
  const args = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  // A Linux may lack a library or, as Ubuntu does, forbid unknown programs a sandbox. Electron writes which it is.
  const trial: SpawnSyncOptions = { stdio: ['ignore', 'ignore', 'inherit'], timeout: 30_000 }
  if (process.platform === 'linux' && spawnSync(binary, [...args, '--version'], trial).status !== 0) {
    say('Running on Chromium: Electron does not start on this system.')
    return onChromium
  }
  say('Running on Electron.')
  return { isElectron: true, command: binary, args }
}
