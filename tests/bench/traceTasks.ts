import type { Page } from 'playwright-core'

/** A task that takes longer than this many milliseconds is felt as a stutter. */
export const LONG_TASK_MS = 50

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Microseconds on the clock, and for which the thread really ran. */
  dur?: number
  tdur?: number
  args?: { name?: string }
}

/** In milliseconds. On a busy machine the clock also shows the waits for a core; the work does not. */
export interface TaskTime {
  work: number
  clock: number
}

/** The tasks of the page's own thread while `run` lasts. */
export async function traceTasks(page: Page, run: () => Promise<unknown>): Promise<TaskTime[]> {
  const browser = page.context().browser()
  await browser?.startTracing(page, { categories: ['toplevel'] })
  await run()
  const events: TraceEvent[] = JSON.parse(String(await browser?.stopTracing())).traceEvents
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}/${tid}`
  const pageThreads = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf))
  const tasks = events.filter(
    (event) => event.name === 'ThreadControllerImpl::RunTask' && pageThreads.has(threadOf(event)),
  )
  if (tasks.length === 0) throw new Error('The trace holds no task of the page')
  // A virtual machine now and then books more time on a thread than its task lasted.
  return tasks.map(({ tdur = 0, dur = 0 }) => ({ work: Math.min(tdur, dur) / 1000, clock: dur / 1000 }))
}

export function longestOf(tasks: readonly TaskTime[], time: keyof TaskTime = 'work'): number {
  return tasks.reduce((most, task) => Math.max(most, task[time]), 0)
}

export function workOf(tasks: readonly TaskTime[]): number {
  return tasks.reduce((sum, { work }) => sum + work, 0)
}
