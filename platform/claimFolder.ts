import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { realpathSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Takes a folder for this process alone, and gives the function that frees it; nothing when it is taken.
 * `onRival` hears of every later try. The lock is a listening socket, so it cannot outlive a process that was killed.
 */
export async function claimFolder(folder: string, onRival = () => {}): Promise<(() => void) | undefined> {
  // not inside the folder: a socket's path may have about a hundred characters
  const name = `tavrelle-${createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 24)}`
  const path = join(process.platform === 'win32' ? '\\\\.\\pipe' : tmpdir(), name)
  const holder = connect(path)
  try {
    await once(holder, 'connect')
    holder.end()
    return undefined
  } catch {
    if (process.platform !== 'win32') rmSync(path, { force: true })
  }
  const server = createServer((rival) => {
    rival.destroy()
    onRival()
  })
  await once(server.listen(path), 'listening')
  return () => void server.close()
}
