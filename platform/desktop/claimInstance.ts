import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { join } from 'node:path'

/**
 * True for the first process with this folder of user data, which from then on hears of every further one.
 * The lock is a listening socket, so it cannot outlive a process that was killed.
 */
export async function claimInstance(userData: string, onSecondInstance: () => void): Promise<boolean> {
  const path = join(process.platform === 'win32' ? '\\\\.\\pipe' : '', userData, 'instance')
  const first = connect(path)
  try {
    await once(first, 'connect')
    first.end()
    return false
  } catch {
    if (process.platform !== 'win32') rmSync(path, { force: true })
  }
  const server = createServer((second) => {
    second.destroy()
    onSecondInstance()
  })
  await once(server.listen(path), 'listening')
  return true
}
