import { type Dirent, existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { disabledCreateTask, TASK_PERMISSION } from '@/session/api/taskStatus'
import { isPdf, isWord, isWorkbook } from '../documents/documentFormat'
import type { ComparisonStore } from './ComparisonStore'
import { RecordStore } from './RecordStore'
import { readTaskSettings, type TaskSettings } from './readTaskSettings'
import { NO_OWNER, nowInSeconds, type StoredComparison } from './StoredComparison'

/** A folder's number, which outlasts the folder. */
export interface Numbered {
  id: number
  /** The folder's path from `tasks/`: the project's name and, for a task, its own. */
  names: string[]
  /** When the service first saw it. */
  created_utc: number
}

export interface Task extends Numbered {
  folder: string
  settings: TaskSettings
}

export const isBlocked = ({ settings }: Task) => disabledCreateTask(settings.controlStatus)

/** Why nobody may change the task, if so. */
export function refusalToChange(task: Task): string | undefined {
  if (isBlocked(task)) return '任务已冻结或已结束，不能修改'
  return task.settings.user_task_permission === TASK_PERMISSION.EDITING ? undefined : '只能查看，没有修改权限'
}

/** The names in a folder, without hidden files and an office program's lock files. Links count as what they lead to. */
function list(folder: string, isWanted: (entry: Pick<Dirent, 'isDirectory' | 'isFile'>) => boolean): string[] {
  const names = existsSync(folder) ? readdirSync(folder).filter((name) => !/^(\.|~\$)/.test(name)) : []
  const found = names.filter((name) => {
    const entry = statSync(join(folder, name), { throwIfNoEntry: false })
    return entry && isWanted(entry)
  })
  return found.sort((a, b) => a.localeCompare(b, 'zh', { numeric: true }))
}

const listFolders = (folder: string) => list(folder, (entry) => entry.isDirectory())

/**
 * The workflow tasks. On a real server a customer's system hands them over; here `tasks/PROJECT/TASK/` is one.
 * Those folders are read whenever they are asked for, and never written to.
 */
export class TaskStore {
  readonly folder: string
  readonly #projects: RecordStore<Numbered>
  readonly #tasks: RecordStore<Numbered>

  constructor(
    dataDir: string,
    private readonly comparisons: ComparisonStore,
    log: (line: string) => void,
  ) {
    this.folder = join(dataDir, 'tasks')
    this.#projects = new RecordStore(join(dataDir, 'task-numbers/projects'), log)
    this.#tasks = new RecordStore(join(dataDir, 'task-numbers/tasks'), log)
  }

  /** The projects that have a task. */
  projects(): (Numbered & { tasks: Numbered[] })[] {
    return listFolders(this.folder).flatMap((project) => {
      const tasks = listFolders(join(this.folder, project)).map((task) => numberOf(this.#tasks, [project, task]))
      return tasks.length > 0 ? [{ ...numberOf(this.#projects, [project]), tasks }] : []
    })
  }

  /** Finds a task; nothing once its folder is gone. */
  find(id: number | string): Task | undefined {
    // a link may lead to a task before any list has numbered it
    if (!this.#tasks.find(id)) this.projects()
    const numbered = this.#tasks.find(id)
    if (!numbered) return undefined
    const folder = join(this.folder, ...numbered.names)
    return existsSync(folder) ? { ...numbered, folder, settings: readTaskSettings(folder) } : undefined
  }

  /** The project's name and the task's, also of a task that is gone. */
  namesOf(id: number): string[] {
    return this.#tasks.find(id)?.names ?? []
  }

  /** A task's pairs, oldest first: one for each document in its folder, none for one that left before any upload. */
  pairsOf({ id, folder }: Task): StoredComparison[] {
    const documents = list(folder, (entry) => entry.isFile()).filter(
      (name) => isPdf(name) || isWord(name) || isWorkbook(name),
    )
    const pairs = this.comparisons.all().filter(({ task }) => task?.id === id)
    for (const given of documents.filter((name) => !pairs.some(({ task }) => task?.given === name))) {
      pairs.push(this.comparisons.create({ uid: NO_OWNER, name1: given, task: { id, given } }))
    }
    return pairs.filter(({ name2, task }) => name2 || documents.includes(task?.given ?? ''))
  }
}

function numberOf(store: RecordStore<Numbered>, names: string[]): Numbered {
  const known = store.all().find((numbered) => numbered.names.join('/') === names.join('/'))
  return known ?? store.create((id) => ({ id, names, created_utc: nowInSeconds() }))
}
