import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { temporaryFolder } from './temporaryFolder'
import type { Documents } from './uploadPair'

/** Writes files by their paths below `tasks/`, "project/task/a.pdf", into a new data folder or the given one. */
export function writeTasks(files: Documents, dataDir = temporaryFolder()): string {
  for (const [name, content] of Object.entries(files)) {
    const path = join(dataDir, 'tasks', name)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, content)
  }
  return dataDir
}
