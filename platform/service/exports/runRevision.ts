import { readFile, writeFile } from 'node:fs/promises'
import { revisionFile } from './revisionFile'

/** Writes the stored revision at `path` as a Word document. `date` is that of its changes, in seconds since 1970. */
export async function runRevision(job: { path: string; date: number; resultPath: string }): Promise<void> {
  const revision = JSON.parse(await readFile(job.path, 'utf8'))
  await writeFile(job.resultPath, await revisionFile(revision, new Date(1000 * job.date)))
}
