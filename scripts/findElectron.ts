import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Long enough for a hundred megabytes over a slow line. */
const DOWNLOAD_LIMIT_MS = 5 * 60_000
/** What the package's installer declares. It may work on an older one, so it is tried all the same. */
const INSTALLER_NODE = '22.12'

export type ElectronSearch = { binary: string; reason?: undefined } | { binary?: undefined; reason: string }

interface Options {
  /** The folder of the package `electron`. */
  folder: string
  timeLimit?: number
  say?: (line: string) => void
}

/** Not by importing the package, which would try the download at every start and without a time limit. */
function installedBinary(folder: string): string | undefined {
  const pathFile = join(folder, 'path.txt')
  const binary = existsSync(pathFile) ? join(folder, 'dist', readFileSync(pathFile, 'utf8').trim()) : undefined
  return binary && existsSync(binary) ? binary : undefined
}

/** Runs the package's installer, and words what it means if there is no binary afterwards. */
function install(folder: string, timeout: number): string {
  const { error } = spawnSync(process.execPath, [join(folder, 'install.js')], { timeout, killSignal: 'SIGKILL' })
  if (error && 'code' in error && error.code === 'ETIMEDOUT') return "Electron's download took too long"
  const { node } = process.versions
  const isOld = node.localeCompare(INSTALLER_NODE, 'en', { numeric: true }) < 0
  return `Electron's download failed${isOld ? ` (its installer asks for Node ${INSTALLER_NODE}, this is ${node})` : ''}`
}

/**
 * Electron's binary, or why there is none. The package comes without it, so it is fetched, but only once:
 * a failure is noted in the package's folder, and is forgotten with it.
 */
export function findElectron({ folder, timeLimit = DOWNLOAD_LIMIT_MS, say = console.log }: Options): ElectronSearch {
  const present = installedBinary(folder)
  if (present) return { binary: present }
  const note = join(folder, 'download-failed.txt')
  if (existsSync(note)) return { reason: readFileSync(note, 'utf8') }

  say('Fetching Electron, once. `npm run desktop -- --chromium` goes without it.')
  const reason = install(folder, timeLimit)
  const binary = installedBinary(folder)
  if (binary) return { binary }
  writeFileSync(note, reason)
  return { reason }
}
