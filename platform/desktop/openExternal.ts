import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** Electron's `shell.openExternal`. The setting `BROWSER` names a program to take the place of the system's choice. */
export async function openExternal(address: string) {
  const child = spawn(process.env.BROWSER || systemOpener(), [address], { stdio: 'ignore', detached: true })
  child.unref()
  await once(child, 'spawn')
}

function systemOpener(): string {
  if (process.platform === 'darwin') return 'open'
  return process.platform === 'win32' ? 'explorer' : 'xdg-open'
}
