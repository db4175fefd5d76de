import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs'
import { extname, join } from 'node:path'
import { finished } from 'node:stream'
import type { Response } from 'express'
import { attachAs, sendStored } from '../http/answer'
import type { JobInput, JobKind } from './jobKinds'
import { runAside } from './runAside'
import { WaitingLine } from './WaitingLine'

/** Tuned on eight busy cores, where 40 exports are done soonest so, and other calls wait a tenth as long as without it. */
const MOST_AT_ONCE = 3

/**
 * Gives the one way to export: a process of its own writes the file to `resultPath`, since a large one takes many
 * seconds in which nobody else would get an answer. Then it is sent as a download. `folder` holds it so long.
 */
export function exportSender(folder: string, workerBundle?: string) {
  const line = new WaitingLine(MOST_AT_ONCE)
  return async function sendExport<Kind extends JobKind>(
    response: Response,
    name: string,
    kind: Kind,
    inputFor: (resultPath: string) => JobInput<Kind>,
  ): Promise<void> {
    const resultPath = join(folder, randomUUID())
    const lifetime = new AbortController()
    finished(response, () => {
      lifetime.abort()
      // what cannot be removed now is at the next start
      rm(resultPath, { force: true }, () => {})
    })
    const { signal } = lifetime
    await line.run(() => runAside(kind, inputFor(resultPath), { workerBundle, lifetime: signal }), signal)
    sendStored(attachAs(response, name), resultPath, extname(name))
  }
}
