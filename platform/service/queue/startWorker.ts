import { type ChildProcess, type ForkOptions, fork } from 'node:child_process'

/** Where the worker's sources find the packages and the aliases of their imports. */
const PROJECT = new URL('../../..', import.meta.url)

/** In MB. By itself Node ends a process at 4 GB at the most, which two documents of 2,000 full pages need. */
const MEMORY = '--max-old-space-size=8192'

/** Starts the process in which jobs run: from the bundled script, or more slowly from the sources. */
export function startWorker(bundle?: string, lifetime?: AbortSignal): ChildProcess {
  const options: ForkOptions = {
    stdio: ['ignore', 'inherit', 'pipe', 'ipc'],
    signal: lifetime,
    killSignal: 'SIGKILL',
  }
  const worker = bundle
    ? fork(bundle, { ...options, execArgv: [MEMORY] })
    : fork(new URL('./worker.ts', import.meta.url), { ...options, cwd: PROJECT, execArgv: [MEMORY, '--import', 'tsx'] })
  // errors go through this process's console, where a test can catch the last words of a worker that it crashes
  worker.stderr?.setEncoding('utf8').on('data', (text: string) => console.error(text.trimEnd()))
  return worker
}
