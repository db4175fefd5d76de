import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { extname, join, resolve } from 'node:path'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { ApiError, ErrorType } from '../http/ApiError'
import {
  type FileNumber,
  fileId,
  Kind,
  NO_PARENT,
  nowInSeconds,
  Status,
  type StoredComparison,
} from './StoredComparison'
import { writeDurably } from './writeDurably'

const RECORD = 'comparison.json'

export interface StoredFile {
  comparison: StoredComparison
  file: FileNumber
  name: string
  path: string
}

/** One folder per comparison: its record, both uploads and the result. All records are held in memory too. */
export class ComparisonStore {
  /** Uploads lie here until they have arrived whole. */
  readonly incoming: string
  readonly #folder: string
  readonly #lastIdFile: string
  readonly #records = new Map<number, StoredComparison>()
  readonly #events = new EventEmitter<{ change: [StoredComparison] }>().setMaxListeners(0)
  /** Kept in a file, so that the id of a removed comparison never comes to mean another one. */
  #lastId = 0

  constructor(dataDir: string, log: (line: string) => void) {
    this.incoming = resolve(dataDir, 'incoming')
    this.#folder = resolve(dataDir, 'comparisons')
    this.#lastIdFile = resolve(dataDir, 'last-id.json')
    mkdirSync(this.#folder, { recursive: true })
    if (existsSync(this.#lastIdFile)) this.#lastId = Number(readFileSync(this.#lastIdFile, 'utf8'))
    const ids = readdirSync(this.#folder).map(Number).filter(Number.isInteger)
    for (const id of ids.sort((a, b) => a - b)) {
      this.#lastId = Math.max(this.#lastId, id)
      try {
        this.#records.set(id, JSON.parse(readFileSync(this.#path(id, RECORD), 'utf8')))
      } catch (error) {
        log(`Comparison ${id} is left out: ${error}`)
      }
    }
  }

  /** Throws away the uploads that a crash cut off. */
  clearIncoming(): void {
    rmSync(this.incoming, { recursive: true, force: true })
    mkdirSync(this.incoming)
  }

  /** Oldest first. */
  all(): StoredComparison[] {
    return [...this.#records.values()]
  }

  pairsOf(folderId: number): StoredComparison[] {
    return this.all().filter(({ parent }) => parent === folderId)
  }

  /** By number or uuid. */
  find(id: number | string): StoredComparison | undefined {
    return this.#records.get(Number(id)) ?? this.all().find(({ uuid }) => uuid === id)
  }

  get(id: number | string): StoredComparison {
    const comparison = this.find(id)
    if (!comparison) throw new ApiError(404, '比对任务不存在', ErrorType.NO_SUCH_COMPARISON)
    return comparison
  }

  create(fields: Partial<StoredComparison>): StoredComparison {
    const id = ++this.#lastId
    writeDurably(this.#lastIdFile, id)
    mkdirSync(this.#path(id))
    const now = nowInSeconds()
    const start = { type: Kind.PAIR, parent: NO_PARENT, status: Status.AWAIT_UPLOAD, config: {} }
    const comparison = { id, uuid: randomUUID(), ...start, created_utc: now, upload_at: now }
    this.update(comparison, fields)
    return comparison
  }

  update(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    writeDurably(this.#path(comparison.id, RECORD), { ...comparison, ...changes })
    this.#records.set(comparison.id, comparison)
    this.announce(comparison, changes)
  }

  /** A change that is not worth a write, such as progress. */
  announce(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    this.#events.emit('change', Object.assign(comparison, changes))
  }

  /** Returns the function that ends the listening. */
  onChange(listener: (comparison: StoredComparison) => void): () => void {
    this.#events.on('change', listener)
    return () => this.#events.off('change', listener)
  }

  remove(comparison: StoredComparison): void {
    for (const pair of this.pairsOf(comparison.id)) this.remove(pair)
    rmSync(this.#path(comparison.id), { recursive: true, force: true })
    this.#records.delete(comparison.id)
    this.#events.emit('change', comparison)
  }

  /** Of the name that came with the upload only a plain extension reaches the disk. */
  filePath(comparison: StoredComparison, file: FileNumber, name = comparison[`name${file}`] ?? ''): string {
    const extension = /^\.\w{1,8}$/.exec(extname(name))?.[0].toLowerCase() ?? ''
    return this.#path(comparison.id, `file${file}${extension}`)
  }

  /** With `within`, the file has to be one of that comparison's two. */
  file(id: number | string, within?: StoredComparison): StoredFile {
    const comparison = within ?? this.find(Math.floor(Number(id) / 10))
    const file = ([1, 2] as const).find((file) => comparison && fileId(comparison.id, file) === Number(id))
    const name = file && comparison?.[`name${file}`]
    if (!comparison || !file || !name || comparison.type !== Kind.PAIR) {
      throw new ApiError(404, '文件不存在', ErrorType.NO_SUCH_FILE)
    }
    return { comparison, file, name, path: this.filePath(comparison, file) }
  }

  resultPath(comparison: StoredComparison): string {
    return this.#path(comparison.id, 'result.json')
  }

  async result(comparison: StoredComparison): Promise<ComparisonResult> {
    if (comparison.type !== Kind.PAIR || comparison.status !== Status.DONE) {
      throw new ApiError(409, '比对结果不可用', ErrorType.NO_RESULT)
    }
    return JSON.parse(await readFile(this.resultPath(comparison), 'utf8'))
  }

  #path(id: number, name = '') {
    return join(this.#folder, String(id), name)
  }
}
