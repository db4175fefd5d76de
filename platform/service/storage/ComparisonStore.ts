import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { mkdirSync, rmSync } from 'node:fs'
import { extname, join, resolve } from 'node:path'
import { ApiError, ErrorType } from '../base/ApiError'
import { LOCAL_ID } from './Account'
import { type ComparisonFigures, figuresOf } from './ComparisonFigures'
import { IdSequence } from './IdSequence'
import { RecordStore } from './RecordStore'
import { readContexts, readResult } from './resultFiles'
import {
  type ExportKind,
  type FileNumber,
  fileId,
  Kind,
  NO_PARENT,
  nowInSeconds,
  Status,
  type StoredComparison,
} from './StoredComparison'

export const noSuchFile = () => new ApiError(404, '文件不存在', ErrorType.NO_SUCH_FILE)

const noResult = () => new ApiError(409, '比对结果不可用', ErrorType.NO_RESULT)

/** The ending of an upload's file: of the name that it came with, only a plain extension reaches the disk. */
const extensionOf = (name: string) => /^\.\w{1,8}$/.exec(extname(name))?.[0].toLowerCase() ?? ''

export interface StoredFile {
  comparison: StoredComparison
  file: FileNumber
  name: string
  path: string
}

/** One folder per comparison: its record, both uploads and the result. It knows nothing of rights: calls ask `Access`. */
export class ComparisonStore {
  /** Uploads lie here until they have arrived whole. */
  readonly incoming: string
  /** Gives ids to the comments of all comparisons and to their answers. */
  readonly commentIds: IdSequence
  readonly #records: RecordStore<StoredComparison>
  readonly #removed: RecordStore<{ id: number; figures: ComparisonFigures }>
  /** The comparisons that have a parent, by its id. A list looks here for each of its folders. */
  readonly #pairs = new Map<number, Set<StoredComparison>>()
  readonly #events = new EventEmitter<Record<'change' | 'removing', [StoredComparison]>>().setMaxListeners(0)

  constructor(dataDir: string, log: (line: string) => void) {
    this.incoming = resolve(dataDir, 'incoming')
    this.#records = new RecordStore(join(dataDir, 'comparisons'), log, {
      record: 'comparison.json',
      lastId: '../last-id.json',
    })
    this.#removed = new RecordStore(join(dataDir, 'removed'), log)
    // a comparison without an owner was written before there were accounts
    for (const comparison of this.all()) {
      comparison.uid ??= LOCAL_ID
      this.#addToParent(comparison)
    }
    const threads = this.all().flatMap(({ comments = {} }) => Object.values(comments).flat())
    const taken = threads.flatMap(({ id, content }) => [id, ...content.map((entry) => entry.id)])
    this.commentIds = new IdSequence(join(dataDir, 'last-comment-id.json'), taken)
  }

  /** Throws away the uploads that a crash cut off. */
  clearIncoming(): void {
    rmSync(this.incoming, { recursive: true, force: true })
    mkdirSync(this.incoming)
  }

  /** All comparisons, oldest first. */
  all(): StoredComparison[] {
    return this.#records.all()
  }

  /** The pairs of a folder or a project, oldest first. */
  pairsOf(folderId: number): StoredComparison[] {
    return [...(this.#pairs.get(folderId) ?? [])]
  }

  /** Finds a comparison by its number or uuid. */
  find(id: number | string): StoredComparison | undefined {
    const found = this.#records.find(id)
    // lists ask for the parent of each comparison, which most don't have: that must not search for a uuid
    return found || typeof id === 'number' ? found : this.all().find(({ uuid }) => uuid === id)
  }

  create(fields: Partial<StoredComparison> & Pick<StoredComparison, 'uid'>): StoredComparison {
    const now = nowInSeconds()
    const start = {
      type: Kind.PAIR,
      parent: NO_PARENT,
      status: Status.AWAIT_UPLOAD,
      config: {},
      created_utc: now,
      upload_at: now,
    }
    const comparison = this.#records.create((id) => ({ id, uuid: randomUUID(), ...start, ...fields }))
    this.#addToParent(comparison)
    this.#events.emit('change', comparison)
    return comparison
  }

  update(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    this.#records.update(comparison, changes)
    this.#events.emit('change', comparison)
  }

  /** Notes a job's end, which must not be lost on a full disk. */
  settle(comparison: StoredComparison, outcome: Partial<StoredComparison>): void {
    this.#records.settle(comparison, outcome)
    this.#events.emit('change', comparison)
  }

  /** Tells of a change that is not worth a write, such as progress. */
  announce(comparison: StoredComparison, changes: Partial<StoredComparison>): void {
    this.#events.emit('change', Object.assign(comparison, changes))
  }

  /** Returns the function that ends the listening. */
  onChange(listener: (comparison: StoredComparison) => void): () => void {
    this.#events.on('change', listener)
    return () => this.#events.off('change', listener)
  }

  /** `listener` is called while the comparison's files are still there. */
  beforeRemoval(listener: (comparison: StoredComparison) => void): void {
    this.#events.on('removing', listener)
  }

  /** Counts an export for the statistics. The comparison may have been removed while it was being made. */
  countExport(comparison: StoredComparison, kind: ExportKind): void {
    const { id, exports } = comparison
    if (this.#records.find(id))
      this.#records.update(comparison, { exports: { ...exports, [kind]: (exports?.[kind] ?? 0) + 1 } })
  }

  /** What is left of the comparisons that have been removed. */
  removed(): ComparisonFigures[] {
    return this.#removed.all().map(({ figures }) => figures)
  }

  /** Keeps a comparison's figures for the statistics. `remove` does so by itself. */
  countAsRemoved(comparison: StoredComparison): void {
    if (comparison.status !== Status.AWAIT_UPLOAD)
      this.#removed.create((id) => ({ id, figures: figuresOf(comparison) }))
  }

  remove(comparison: StoredComparison): void {
    for (const pair of this.pairsOf(comparison.id)) this.remove(pair)
    this.#events.emit('removing', comparison)
    this.#records.remove(comparison)
    this.#pairs.get(comparison.parent)?.delete(comparison)
    this.countAsRemoved(comparison)
    this.#events.emit('change', comparison)
  }

  /** Removes a comparison's documents and its result. */
  removeFiles(comparison: StoredComparison): void {
    this.#records.removeFiles(comparison)
  }

  filePath(comparison: StoredComparison, file: FileNumber, name = comparison[`name${file}`] ?? ''): string {
    const { places, parent } = comparison
    return places
      ? this.documentPath(parent, places[file - 1], name)
      : this.path(comparison, `file${file}${extensionOf(name)}`)
  }

  /** A project's document is stored once, for all its pairs. */
  documentPath(projectId: number, place: number, name: string): string {
    return this.#records.path(projectId, `document${place}${extensionOf(name)}`)
  }

  /** One of the comparison's two files, by its id. */
  file(id: number | string, comparison: StoredComparison): StoredFile {
    const file = ([1, 2] as const).find((file) => fileId(comparison.id, file) === Number(id))
    const name = file && comparison[`name${file}`]
    // a task's pair names its document 1 before it has it
    if (!file || !name || comparison.type !== Kind.PAIR || comparison.status === Status.AWAIT_UPLOAD) {
      throw noSuchFile()
    }
    return { comparison, file, name, path: this.filePath(comparison, file) }
  }

  resultPath(comparison: StoredComparison): string {
    return this.path(comparison, 'result.json')
  }

  requireResult(comparison: StoredComparison): void {
    if (comparison.type !== Kind.PAIR || comparison.status !== Status.DONE) {
      throw noResult()
    }
  }

  /** Refuses a call that names parts of the result by the ids of an earlier run, which a window may still show. */
  requireLatestResult(comparison: StoredComparison, ids: readonly (number | string)[]): void {
    this.requireResult(comparison)
    const { idsFrom = 0 } = comparison
    if (ids.some((id) => Number(id) < idsFrom)) throw noResult()
  }

  /** A comparison's result without its contexts. */
  result(comparison: StoredComparison) {
    this.requireResult(comparison)
    return readResult(this.resultPath(comparison))
  }

  contexts(comparison: StoredComparison) {
    this.requireResult(comparison)
    return readContexts(this.resultPath(comparison))
  }

  /** The path of a further file in the comparison's folder, which goes with it. `name` must never come from outside. */
  path(comparison: StoredComparison, name: string): string {
    return this.#records.path(comparison.id, name)
  }

  #addToParent(comparison: StoredComparison) {
    const { parent } = comparison
    if (parent === NO_PARENT) return
    const siblings = this.#pairs.get(parent)
    if (siblings) siblings.add(comparison)
    else this.#pairs.set(parent, new Set([comparison]))
  }
}
