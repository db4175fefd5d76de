import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { max } from 'lodash-es'
import { writeDurably } from './writeDurably'

/** Ids that keep rising. The last one is kept in a file, so that the id of a removed thing never comes to mean another. */
export class IdSequence {
  #last: number

  /** `taken` are the ids in use. The highest has to do where the file is missing or damaged. */
  constructor(
    private readonly file: string,
    taken: readonly number[],
  ) {
    const noted = existsSync(file) ? Number(readFileSync(file, 'utf8')) : 0
    this.#last = Math.max(Number.isSafeInteger(noted) ? noted : 0, max(taken) ?? 0)
  }

  next(): number {
    this.#last++
    mkdirSync(dirname(this.file), { recursive: true })
    writeDurably(this.file, this.#last)
    return this.#last
  }
}
