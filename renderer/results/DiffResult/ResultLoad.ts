import { shallowReactive } from 'vue'
import { notification } from '@/base/notices/notification'
import { readServerHtml } from '@/comparison/html-viewer/readServerHtml'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { getFileRenderMode } from './getFileRenderMode'
import type { ResultFile, ResultSource } from './ResultSource'

/** A side as the view takes it: the address of a PDF, or the server's HTML. */
type ShownDocument = { url: string; html?: undefined } | { html: string; url?: undefined }

interface Arrived extends Partial<Record<Side, ShownDocument>> {
  differences: boolean
}

/** Shows a failure, and writes it to the console: the toast has no word of an answer that could not be read. */
export function reportFailure(failure: unknown): string {
  console.error(failure)
  return showFailure(failure)
}

/** One loading of one result, into the store and `arrived`. Once it `isLate` it changes and says nothing. */
export class ResultLoad {
  readonly arrived = shallowReactive<Arrived>({ differences: false })

  constructor(
    readonly source: ResultSource,
    private readonly isLate: () => boolean,
  ) {}

  async start(): Promise<void> {
    const record = await this.source.loadRecord()
    if (record && !this.isLate()) await this.#loadParts(record)
  }

  /** Frees the documents that came as bytes. The addresses of the others are left as they are. */
  dispose(): void {
    const { left, right } = this.arrived
    for (const shown of [left, right]) if (shown?.url) URL.revokeObjectURL(shown.url)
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
        this.arrived.differences = true
      }),
      this.source.loadOutlines(files).catch((failure) => this.isLate() || reportFailure(failure)),
      this.#loadComments(record),
    ])
    const failed = outcomes.find((outcome) => outcome.status === 'rejected')
    if (failed) throw failed.reason
  }

  async #loadDocument(file: ResultFile, record: CompareInfo): Promise<void> {
    const { source, arrived } = this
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
      arrived[file.side] = { html: readServerHtml(await source.fetchHtml(file)) }
      return
    }
    const pdf = await source.fetchPdf(file)
    if (!this.isLate()) arrived[file.side] = { url: typeof pdf === 'string' ? pdf : URL.createObjectURL(pdf) }
  }

  /** Comments are read with the user's session, which neither the demo nor a share's visitor has. */
  async #loadComments({ file1_id, file2_id }: CompareInfo): Promise<void> {
    if (!featurePerimeter.enableCommentFile() || this.source.kind !== 'own') return
    if (file1_id === file2_id) await store.dispatch('pdfDiffResultModule/getSameFilesComments', file1_id)
    else await store.dispatch('pdfDiffResultModule/getFilesComments', [file1_id, file2_id])
  }
}
