import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { chooseDesktopRuntime } from './chooseDesktopRuntime.ts'
import type { CommandLine } from './commandLine.ts'
import { ROOT } from './paths.ts'

/** Installs Chromium, or says how to. */
function setUpChromium(): boolean {
  return spawnSync(process.execPath, ['scripts/setup.mjs', '--chromium'], { cwd: ROOT, stdio: 'inherit' }).status === 0
}

/** Runs the built client until it ends, and gives its exit code. With `devServer` its pages come from there. */
export async function runDesktopClient({ chromium }: CommandLine, devServer?: string): Promise<number> {
  const { isElectron, command, args } = chooseDesktopRuntime({ chromium })
  if (!isElectron && !setUpChromium()) return 1
  const client = spawn(command, [...args, ROOT, `--user-data-dir=${join(ROOT, '.cache/desktop')}`], {
    cwd: ROOT,
    env: { ...process.env, DEV_SERVER_URL: devServer },
    stdio: 'inherit',
  })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => client.kill(signal))
  const [code] = await once(client, 'exit')
  return code ?? 1
}
