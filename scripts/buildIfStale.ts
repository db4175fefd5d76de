import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildSettings, SETTINGS_FILE, settingsScript } from './buildSettings.ts'
import { isStale } from './isStale.ts'
import { DIST, ROOT } from './paths.ts'

const SOURCES = ['main', 'bridge', 'renderer', 'platform/pdf-engine', 'scripts', 'package-lock.json']

/** Builds the client unless the last build has the present sources and settings. */
export async function buildIfStale(): Promise<void> {
  const lastWritten = join(DIST, 'web', SETTINGS_FILE)
  const sameSettings = existsSync(lastWritten) && readFileSync(lastWritten, 'utf8') === settingsScript(buildSettings())
  const sources = SOURCES.map((path) => join(ROOT, path))
  if (sameSettings && !isStale(lastWritten, sources)) return
  console.log('Building the client ...')
  // loading the bundler takes longer than all the rest of a start
  const { buildClient } = await import('./buildClient.ts')
  await buildClient(DIST)
}
