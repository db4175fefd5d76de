import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

function changedSince(path: string, time: number): boolean {
  const stats = statSync(path, { throwIfNoEntry: false })
  if (!stats) return false
  if (!stats.isDirectory()) return stats.mtimeMs > time
  return readdirSync(path).some((name) => name !== 'dist' && changedSince(join(path, name), time))
}

/** True when `output` is missing or older than a file among `sources` (files or folders). */
export function isStale(output: string, sources: readonly string[]): boolean {
  const built = statSync(output, { throwIfNoEntry: false })
  return !built || sources.some((source) => changedSince(source, built.mtimeMs))
}
