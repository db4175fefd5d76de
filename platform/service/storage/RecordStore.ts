import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { IdSequence } from './IdSequence'
import { renameWhenFree, writeDurably } from './writeDurably'

/** The name of a record's folder while it is being removed. */
const DOOMED = 'removing'

interface FileNames {
  record?: string
  /** The path of the file for the last id, relative to the store's folder. */
  lastId?: string
}

/** Removes a record whose making was cut off at its start: half of it is there at most. Answers whether it was one. */
function removeCutOff(path: string, record: string): boolean {
  try {
    const isCutOff = readdirSync(path).every((name) => name === `${record}.draft`)
    if (isCutOff) rmSync(path, { recursive: true })
    return isCutOff
  } catch {
    return false
  }
}

/**
 * Numbered records that outlast a restart. Each has a folder of its own, for its JSON and whatever files belong to it.
 * All records are held in memory too, and keep their identity: an update changes the object.
 */
export class RecordStore<Stored extends { id: number }> {
  readonly #folder: string
  readonly #recordName: string
  readonly #ids: IdSequence
  readonly #records = new Map<number, Stored>()

  constructor(
    folder: string,
    private readonly log: (line: string) => void,
    { record = 'record.json', lastId = 'last-id.json' }: FileNames = {},
  ) {
    this.#folder = resolve(folder)
    this.#recordName = record
    this.#finishRemoval()
    const ids = existsSync(folder) ? readdirSync(folder).map(Number).filter(Number.isInteger) : []
    ids.sort((a, b) => a - b)
    this.#ids = new IdSequence(resolve(folder, lastId), ids)
    for (const id of ids) {
      try {
        const stored: Stored = JSON.parse(readFileSync(this.path(id, record), 'utf8'))
        this.#records.set(stored.id, stored)
      } catch (error) {
        if (!removeCutOff(this.path(id), record)) log(`${this.path(id)} is left out: ${error}`)
      }
    }
  }

  /** All records, oldest first. */
  all(): Stored[] {
    return [...this.#records.values()]
  }

  find(id: number | string): Stored | undefined {
    return this.#records.get(Number(id))
  }

  /** Adds a record. `make` gets the new id, whose folder exists by then. */
  create(make: (id: number) => Stored): Stored {
    const id = this.#ids.next()
    try {
      mkdirSync(this.path(id), { recursive: true })
      const record = make(id)
      this.update(record, {})
      this.#records.set(id, record)
      return record
    } catch (error) {
      // nobody would find the files that the record has by now
      rmSync(this.path(id), { recursive: true, force: true })
      throw error
    }
  }

  update(record: Stored, changes: Partial<Stored>): void {
    writeDurably(this.path(record.id, this.#recordName), { ...record, ...changes })
    Object.assign(record, changes)
  }

  /**
   * Updates a record with what has happened already, such as the end of a job: nobody is there to be refused. What a
   * full disk doesn't take holds until the next start. Answers whether it was written.
   */
  settle(record: Stored, outcome: Partial<Stored>): boolean {
    try {
      this.update(record, outcome)
      return true
    } catch (error) {
      this.log(`${this.path(record.id)} will be out of date after a restart: ${error}`)
      Object.assign(record, outcome)
      return false
    }
  }

  /** Removes a record and its files. The folder is renamed first: one that a worker writes into can't be emptied. */
  remove({ id }: Stored): void {
    this.#finishRemoval()
    if (existsSync(this.path(id))) renameWhenFree(this.path(id), join(this.#folder, DOOMED))
    this.#records.delete(id)
    this.#finishRemoval()
  }

  /** Removes everything in a record's folder but the record itself. */
  removeFiles({ id }: Stored): void {
    const others = readdirSync(this.path(id)).filter((name) => name !== this.#recordName)
    for (const name of others) rmSync(this.path(id, name), { recursive: true, force: true, maxRetries: 5 })
  }

  /** The path of a file in a record's folder. `name` must never come from outside. */
  path(id: number, name = ''): string {
    return join(this.#folder, String(id), name)
  }

  /** Deletes the folder of a removed record, also where a crash or a failure had cut that off. */
  #finishRemoval() {
    rmSync(join(this.#folder, DOOMED), { recursive: true, force: true, maxRetries: 5 })
  }
}
