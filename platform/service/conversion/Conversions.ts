import { rmSync } from 'node:fs'
import { join, posix } from 'node:path'
import { CONVERT_STATUS, CONVERT_TYPE, type ConvertTask } from '@/session/protocol/ConvertTask'
import type { Job, JobQueue } from '../queue/JobQueue'
import { RecordStore } from '../storage/RecordStore'
import { nowInSeconds } from '../storage/StoredComparison'
import { moveDurably } from '../storage/writeDurably'

const RESULT_EXTENSIONS = {
  [CONVERT_TYPE.WORD_TO_PDF]: '.pdf',
  [CONVERT_TYPE.PDF_TO_DOCX]: '.docx',
  [CONVERT_TYPE.PDF_TO_EXCEL]: '.xlsx',
}

export interface Conversion extends ConvertTask {
  uid: number
  type: keyof typeof RESULT_EXTENSIONS
  force_ocr: boolean
  ticket: number
}

/** The users' conversions and their share of the queue. One that has not ended waits, also after a restart. */
export class Conversions {
  readonly #records: RecordStore<Conversion>

  constructor(
    private readonly jobs: JobQueue,
    dataDir: string,
    log: (line: string) => void,
  ) {
    this.#records = new RecordStore(join(dataDir, 'conversions'), log)
    // the queue asks only while nothing runs, so the running one needs no mark
    jobs.addSource(() => {
      const first = this.all().find(({ status }) => status === CONVERT_STATUS.CONVERTING)
      return first && this.#jobFor(first)
    })
  }

  /** All conversions, oldest first. */
  all(): Conversion[] {
    return this.#records.all()
  }

  find(id: number | string): Conversion | undefined {
    return this.#records.find(id)
  }

  /** Queues a conversion, and takes its upload at `draft` away. */
  add(fields: Pick<Conversion, 'uid' | 'name' | 'type' | 'force_ocr'>, draft: string): Conversion {
    const conversion = this.#records.create((id) => {
      moveDurably(draft, this.#sourcePath(id))
      const waiting = { status: CONVERT_STATUS.CONVERTING, ticket: this.jobs.nextTicket() }
      return { id, ...fields, ...waiting, created_utc: nowInSeconds() }
    })
    this.jobs.wake()
    return conversion
  }

  /** Where the result lies, and the name under which it is saved. */
  resultOf({ id, name, type }: Conversion): { name: string; path: string } {
    return { name: posix.parse(name).name + RESULT_EXTENSIONS[type], path: this.#records.path(id, 'result') }
  }

  #sourcePath(id: number) {
    return this.#records.path(id, 'source')
  }

  #jobFor(conversion: Conversion): Job<'conversion'> {
    const { id, name, type, force_ocr, ticket } = conversion
    const finish = (outcome: Partial<Conversion>) => {
      if (this.#records.settle(conversion, outcome)) rmSync(this.#sourcePath(id), { force: true })
    }
    return {
      kind: 'conversion',
      subject: conversion,
      ticket,
      start: () => ({ name, type, force_ocr, path: this.#sourcePath(id), resultPath: this.resultOf(conversion).path }),
      done: () => finish({ status: CONVERT_STATUS.SUCCESS }),
      failed: (err_msg) => finish({ status: CONVERT_STATUS.FAIL, err_msg }),
    }
  }
}
