import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { open } from 'node:fs/promises'

/** Brings a large file's bytes to the disk. `moveDurably` would do it too, but nobody gets an answer meanwhile. */
export async function flush(path: string): Promise<void> {
  const file = await open(path, 'r+')
  await file.sync().finally(() => file.close())
}

/** On Windows a file that another program reads can't be renamed, nor can its folder: "EBUSY", "EPERM" or "EACCES". */
const isHeld = (error: unknown) => process.platform === 'win32' && /E(BUSY|PERM|ACCES):/.test(String(error))

/** Renames a file or a folder, if need be once the virus scanner, which reads each new file for a moment, is done. */
export function renameWhenFree(path: string, newPath: string, pause = 5): void {
  try {
    renameSync(path, newPath)
  } catch (error) {
    if (!isHeld(error) || pause > 1000) throw error
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause)
    renameWhenFree(path, newPath, 2 * pause)
  }
}

/** Gives a finished file its name, once its bytes are on the disk. */
export function moveDurably(draft: string, path: string): void {
  const file = openSync(draft, 'r+')
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
  renameWhenFree(draft, path)
}

/** Writes so that a crash leaves the old file or the new one, never half of one. */
export function writeFileDurably(path: string, content: string | NodeJS.ArrayBufferView): void {
  const draft = `${path}.draft`
  try {
    // readable for the service's own user only: records hold API tokens and the passwords of share links
    writeFileSync(draft, content, { mode: 0o600 })
    moveDurably(draft, path)
  } catch (error) {
    // on a full disk, half a draft takes the room for the record that tells of the failure
    rmSync(draft, { force: true })
    throw error
  }
}

/** Writes a value as JSON so that a crash leaves the old file or the new one, never half of one. */
export function writeDurably(path: string, value: unknown): void {
  writeFileDurably(path, `${JSON.stringify(value, null, 1)}\n`)
}
