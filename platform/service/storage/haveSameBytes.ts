import { createHash } from 'node:crypto'
import { createReadStream, statSync } from 'node:fs'
import { pipeline } from 'node:stream/promises'
import { rememberAnswers } from '@/base/timing/rememberAnswers'

/** A file's digest. The time of its last change is part of the question: a task's document can be replaced. */
const digestOf = rememberAnswers(async (path: string, _changedAt: number) => {
  const hash = createHash('sha256')
  await pipeline(createReadStream(path), hash)
  return hash.digest('hex')
})

/** Whether two stored files have the same content. Only files of one size are read, and each of them once. */
export async function haveSameBytes(one: string, other: string): Promise<boolean> {
  if (one === other) return true
  // A file that has gone meanwhile is like no other. Asked at once: thousands of promises would hold up everybody.
  const [a, b] = [one, other].map((path) => statSync(path, { throwIfNoEntry: false }))
  if (!a || !b || a.size !== b.size) return false
  return (await digestOf(one, a.mtimeMs)) === (await digestOf(other, b.mtimeMs))
}
