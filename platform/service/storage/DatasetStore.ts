import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import type { CompareTimeTable } from '@/session/protocol/CompareRecord'
import type { DiffId, DiffRecord } from '@/session/protocol/DiffRecord'
import { getDiffFilterType } from '@/store/differenceTypes'
import { ApiError } from '../base/ApiError'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { isPdf } from '../documents/documentFormat'
import type { ComparisonStore } from './ComparisonStore'
import { RecordStore } from './RecordStore'
import { readResult } from './resultFiles'
import { type FileNumber, Status, type StoredComparison } from './StoredComparison'
import { moveDurably, writeDurably } from './writeDurably'

const RESULT = 'result.json'

/** A copy of a comparison, kept with the differences that were reported as wrong. */
export interface StoredDataset {
  id: number
  comparisonId: number
  name1: string
  name2: string
  /** When the comparison was created, in seconds since 1970. */
  created_utc: number
  /** `signature` is what a later run's difference must share with this one to be the same. */
  reported: { id: DiffId; signature: string; isFixed: boolean }[]
  /** When the run ended that `isFixed` speaks of. */
  checkedRun?: CompareTimeTable['process_finished_time']
}

const runOf = ({ time_table }: StoredComparison) => time_table?.process_finished_time

function signatureOf(contexts: ComparisonResult['contexts'], record: DiffRecord): string {
  const texts = contexts[Number(record.id)]?.diffs?.map(({ left, right }) => [left.text, right.text])
  return JSON.stringify([getDiffFilterType(record), texts])
}

/** The test sets. Each has its own files and result, so it outlives the comparison that it was made from. */
export class DatasetStore {
  readonly #records: RecordStore<StoredDataset>

  constructor(
    dataDir: string,
    private readonly comparisons: ComparisonStore,
    log: (line: string) => void,
  ) {
    this.#records = new RecordStore(join(dataDir, 'datasets'), log)
    comparisons.onChange((comparison) => this.#checkAgainst(comparison))
  }

  /** All test sets, oldest first. */
  all(): StoredDataset[] {
    return this.#records.all()
  }

  /** Makes a comparison a test set. Without `force` an earlier copy of it stays as it is. */
  push(comparison: StoredComparison, wrongIds: readonly DiffId[], force = false): void {
    const { id: comparisonId, name1 = '', name2 = '', created_utc } = comparison
    const [result, checkedRun] = [this.comparisons.result(comparison), runOf(comparison)]
    if (!isPdf(name1) || !isPdf(name2)) throw new ApiError(409, '只有两份 PDF 文档的比对才能加入测试集')
    const earlier = this.#madeFrom(comparison)
    if (earlier && !force) return

    const wrong = result.differences.filter(({ id }) => wrongIds.some((wrongId) => String(wrongId) === String(id)))
    const contexts = this.comparisons.contexts(comparison)
    const reported = wrong.map((record) => ({
      id: record.id,
      signature: signatureOf(contexts, record),
      isFixed: false,
    }))
    const copy = (id: number): StoredDataset => {
      for (const file of [1, 2] as const) {
        const path = this.filePath({ id }, file)
        copyFileSync(this.comparisons.filePath(comparison, file), `${path}.draft`)
        moveDurably(`${path}.draft`, path)
      }
      writeDurably(this.#records.path(id, RESULT), result)
      return { id, comparisonId, name1, name2, created_utc, reported, checkedRun }
    }
    if (earlier) this.#records.update(earlier, copy(earlier.id))
    else this.#records.create(copy)
  }

  filePath({ id }: Pick<StoredDataset, 'id'>, file: FileNumber): string {
    return this.#records.path(id, `file${file}.pdf`)
  }

  result({ id }: StoredDataset) {
    return readResult(this.#records.path(id, RESULT))
  }

  #madeFrom({ id }: StoredComparison): StoredDataset | undefined {
    return this.all().find(({ comparisonId }) => comparisonId === id)
  }

  /** A reported difference is fixed when the latest run of its comparison has none of the same type and texts. */
  #checkAgainst(comparison: StoredComparison) {
    const dataset = comparison.status === Status.DONE ? this.#madeFrom(comparison) : undefined
    if (!dataset || dataset.checkedRun === runOf(comparison) || !this.comparisons.find(comparison.id)) return
    // checked at once, so that whoever sees the run finished finds the set up to date
    const { differences } = this.comparisons.result(comparison)
    const contexts = this.comparisons.contexts(comparison)
    const remaining = new Set(differences.map((record) => signatureOf(contexts, record)))
    const reported = dataset.reported.map((each) => ({ ...each, isFixed: !remaining.has(each.signature) }))
    this.#records.settle(dataset, { reported, checkedRun: runOf(comparison) })
  }
}
