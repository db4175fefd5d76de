import { readFile, writeFile } from 'node:fs/promises'
import { revisionFile } from './revisionFile'

/** `date` is that of the changes, in seconds. */
export async function runRevision(job: { path: string; date: number; resultPath: string }): Promise<void> {
  const revision = JSON.parse(await readFile(job.path, 'utf8'))
  await writeFile(job.resultPath, await revisionFile(revision, new Date(1000 * job.date)))
}
