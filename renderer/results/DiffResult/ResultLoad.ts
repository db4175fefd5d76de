import { shallowReactive } from 'vue'
import { notification } from '@/base/notices/notification'
import { failureMessage } from '@/session/errors/failureMessage'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { getFileRenderMode } from './getFileRenderMode'
import type { ResultFile, ResultSource } from './ResultSource'

/** A side as the view takes it: the address of a PDF, or the server's HTML. */
type ShownDocument = { url: string; html?: undefined } | { html: string; url?: undefined }

interface Progress extends Partial<Record<Side, ShownDocument>> {
  loading: boolean
  diffDataReady: boolean
  /** Why the load stopped short. */
  failure?: string
}

/** One loading of one result. It owns the store's result until `dispose`, after which it changes and says nothing. */
export class ResultLoad {
  readonly progress = shallowReactive<Progress>({ loading: true, diffDataReady: false })
  readonly #objectAddresses: string[] = []
  #isDisposed = false

  constructor(readonly source: ResultSource) {}

  async start(): Promise<void> {
    try {
      const record = await this.source.loadRecord()
      if (record && !this.#isDisposed) await this.#loadParts(record)
    } catch (failure) {
      this.progress.failure = failureMessage(failure)
      this.#report(failure)
    } finally {
      this.progress.loading = false
    }
  }

  dispose(): void {
    this.#isDisposed = true
    store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
    for (const address of this.#objectAddresses) URL.revokeObjectURL(address)
  }

  async #loadParts(record: CompareInfo): Promise<void> {
    if (record.ocr_expire_msg) notification.lastingError(record.ocr_expire_msg)
    const { id: compareId = record.cmp_id } = store.state.pdfDiffResultModule.compareDetail
    const files: ResultFile[] = [
      { compareId, fileId: record.file1_id, side: 'left' },
      { compareId, fileId: record.file2_id, side: 'right' },
    ]
    const outcomes = await Promise.allSettled([
      ...files.map((file) => this.#loadDocument(file, record)),
      this.source.loadDifferences(compareId).then(() => {
        this.progress.diffDataReady = true
      }),
      this.source.loadOutlines(files).catch((failure) => this.#report(failure)),
      this.#loadComments(record),
    ])
    const failed = outcomes.find((outcome) => outcome.status === 'rejected')
    if (failed) throw failed.reason
  }

  async #loadDocument(file: ResultFile, record: CompareInfo): Promise<void> {
    const { source, progress } = this
    const field = file.side === 'left' ? 'file1' : 'file2'
    const renderMode = getFileRenderMode({
      renderMode: record[`${field}_render_mode`],
      name: record[`${field}_name`],
      pageInfo: record[`${field}_page_info`],
      config: record.config ?? {},
      zoltra: platformPerimeter.isZoltra(),
      shared: source.kind === 'shared',
    })
    if (renderMode === 'html' && source.fetchHtml) {
      progress[file.side] = { html: new TextDecoder().decode(await source.fetchHtml(file)) }
      return
    }
    const pdf = await source.fetchPdf(file)
    if (!this.#isDisposed) progress[file.side] = { url: typeof pdf === 'string' ? pdf : this.#addressOf(pdf) }
  }

  /** Comments are read with the user's session, which neither the demo nor a share's visitor has. */
  async #loadComments({ file1_id, file2_id }: CompareInfo): Promise<void> {
    if (!featurePerimeter.enableCommentFile() || this.source.kind !== 'own') return
    if (file1_id === file2_id) await store.dispatch('pdfDiffResultModule/getSameFilesComments', file1_id)
    else await store.dispatch('pdfDiffResultModule/getFilesComments', [file1_id, file2_id])
  }

  #addressOf(pdf: Blob): string {
    const address = URL.createObjectURL(pdf)
    this.#objectAddresses.push(address)
    return address
  }

  #report(failure: unknown): void {
    if (this.#isDisposed) return
    console.error(failure)
    showFailure(failure)
  }
}
