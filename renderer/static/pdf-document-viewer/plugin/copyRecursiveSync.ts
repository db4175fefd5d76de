import { copyFileSync, mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'

/** Copies a directory tree over `target`; files that exist only there stay. */
export function copyRecursiveSync(source: string, target: string): void {
  mkdirSync(target, { recursive: true })
  for (const entry of readdirSync(source, { withFileTypes: true })) {
    const copyEntry = entry.isFile() ? copyFileSync : copyRecursiveSync
    copyEntry(join(source, entry.name), join(target, entry.name))
  }
}
