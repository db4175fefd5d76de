import { memoize } from 'lodash-es'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import { ApiError, ErrorType } from '../base/ApiError'
import { type Account, isAdmin } from '../storage/Account'
import { type ComparisonStore, noSuchFile, type StoredFile } from '../storage/ComparisonStore'
import {
  comparisonIdOf,
  isProject,
  NO_PARENT,
  type StoredComparison,
  type StoredProject,
} from '../storage/StoredComparison'
import { refusalToChange, type Task, type TaskStore } from '../storage/TaskStore'

declare module 'express-serve-static-core' {
  interface Locals {
    /** Present in every call that needs a signed-in user. */
    access: Access
  }
}

export type Purpose = 'read' | 'change'

/** Anything of a user's: a comparison, a conversion, an order. */
interface Owned {
  uid: number
}

/** The error for a missing right. Its status is not 403, which would send the client to sign-in. */
const refusal = (message: string) => new ApiError(409, message)

/**
 * The one place for rights: what the user of one request may do. Every call gets comparisons and files from here.
 * What the user may not read looks as if it did not exist.
 */
export class Access {
  /** Each task is read from the disk once for a request: a list may come by thousands of its pairs. */
  readonly #findTask = memoize((id: number) => this.context.tasks.find(id))

  constructor(
    readonly account: Account,
    private readonly context: { comparisons: ComparisonStore; tasks: TaskStore; config: ServerConfig },
  ) {}

  get isAdmin(): boolean {
    return isAdmin(this.account)
  }

  /** Whether the user is the owner or an administrator; with `ro_admin_enabled` the latter only read. */
  mayUse({ uid }: Owned, purpose: Purpose = 'read'): boolean {
    return uid === this.account.id || (this.isAdmin && (purpose === 'read' || !this.context.config.ro_admin_enabled))
  }

  /** Whether its owner has shared the comparison, or its folder, with this user. */
  isSharedWithMe(comparison: StoredComparison): boolean {
    const folder = this.context.comparisons.find(comparison.parent)
    return [comparison, folder].some((shared) => shared?.sharedWith?.includes(this.account.id))
  }

  mayRead(comparison: StoredComparison): boolean {
    return this.mayUse(comparison) || this.isSharedWithMe(comparison) || this.#taskOf(comparison) !== undefined
  }

  /** All comparisons that the user may read, oldest first. */
  comparisons(): StoredComparison[] {
    return this.context.comparisons.all().filter((comparison) => this.mayRead(comparison))
  }

  /** One comparison, by number or uuid. */
  comparison(id: number | string, purpose: Purpose = 'read'): StoredComparison {
    const comparison = this.context.comparisons.find(id)
    if (!comparison || !this.mayRead(comparison))
      throw new ApiError(404, '比对任务不存在', ErrorType.NO_SUCH_COMPARISON)
    if (purpose === 'change') this.#requireChangeOf(comparison)
    return comparison
  }

  file(id: number | string, purpose: Purpose = 'read'): StoredFile {
    const comparison = this.context.comparisons.find(comparisonIdOf(Number(id)))
    if (!comparison || !this.mayRead(comparison)) throw noSuchFile()
    if (purpose === 'change') this.#requireChangeOf(comparison)
    return this.context.comparisons.file(id, comparison)
  }

  /** A project of the repeat check. */
  project(id: number | string, purpose: Purpose = 'read'): StoredProject {
    const found = this.context.comparisons.find(id)
    return this.record(isProject(found) ? found : undefined, '查重项目不存在', purpose)
  }

  /** Everybody sees every workflow task and its pairs. Whether its own calls can change them is up to the task. */
  task(id: number | string, purpose: Purpose = 'read'): Task {
    const task = this.context.tasks.find(id)
    if (!task) throw new ApiError(404, '任务不存在')
    const reason = purpose === 'change' && refusalToChange(task)
    if (reason) throw refusal(reason)
    return task
  }

  /** A record of another kind, as its store found it. `missing` is the message for one that does not exist. */
  record<Stored extends Owned>(record: Stored | undefined, missing: string, purpose: Purpose = 'read'): Stored {
    if (!record || !this.mayUse(record)) throw new ApiError(404, missing)
    if (purpose === 'change') this.#requireChange(record)
    return record
  }

  /** The user's own records, for lists that hold no others, an administrator's too: conversions, work orders, bills. */
  own<Stored extends Owned>(records: Stored[]): Stored[] {
    return records.filter(({ uid }) => uid === this.account.id)
  }

  requireAdmin(): void {
    if (!this.isAdmin) throw new ApiError(403, '用户权限不符合要求', ErrorType.NOT_PERMITTED)
  }

  /** Refuses who may not create this kind. An archive counts as a folder. Without a configuration, users may do all. */
  requireCreation(kind: 'FILE' | 'FOLDER' | 'SIMILARITY'): void {
    const { config } = this.account.profile
    if (!config) return
    const isGranted =
      kind === 'SIMILARITY' ? config.enable_similarity : config.enable_compare && config.compare_types?.includes(kind)
    if (!isGranted) throw refusal('当前用户没有功能权限')
  }

  /** Running a pair again needs the right that making it did. */
  requireRerun({ parent, places }: StoredComparison): void {
    if (places) this.requireCreation('SIMILARITY')
    else this.requireCreation(parent === NO_PARENT ? 'FILE' : 'FOLDER')
  }

  #taskOf({ task }: StoredComparison): Task | undefined {
    return task && this.#findTask(task.id)
  }

  /** Refuses who may only read. Seeing a task does not make its pairs one's own: to publish by a link, say. */
  #requireChangeOf(comparison: StoredComparison) {
    if (comparison.task) this.task(comparison.task.id, 'change')
    this.#requireChange(comparison)
  }

  #requireChange(owned: Owned) {
    if (!this.mayUse(owned, 'change')) throw refusal('只能查看，没有修改权限')
  }
}
