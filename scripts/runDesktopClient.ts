import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from './paths.ts'

/** Node's arguments for running an application on the desktop layer, from the project's root. */
export const DESKTOP_LAYER = ['--import', 'tsx', join(ROOT, 'platform/desktop/run.ts')]

/** What runs the client: Electron where its binary is installed, else the desktop layer over Chromium. */
function desktopCommand(): { command: string; args: string[] } {
  // not by importing the package, which would try to download the binary
  const electron = join(ROOT, 'node_modules/electron')
  const pathFile = join(electron, 'path.txt')
  const binary = existsSync(pathFile) && join(electron, 'dist', readFileSync(pathFile, 'utf8').trim())
  return binary && existsSync(binary)
    ? { command: binary, args: [] }
    : { command: process.execPath, args: DESKTOP_LAYER }
}

/** Runs the built client until it ends, and gives its exit code. With `devServer` its pages come from there. */
export async function runDesktopClient(devServer?: string): Promise<number> {
  const { command, args } = desktopCommand()
  const client = spawn(command, [...args, ROOT, `--user-data-dir=${join(ROOT, '.cache/desktop')}`], {
    cwd: ROOT,
    env: { ...process.env, DEV_SERVER_URL: devServer },
    stdio: 'inherit',
  })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => client.kill(signal))
  const [code] = await once(client, 'exit')
  return code ?? 1
}
