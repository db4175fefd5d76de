import type { DownloadManager } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { TreeView } from './TreeView'

interface Attachment {
  filename: string
  content: Uint8Array
}

/** The files embedded in the document, in the sidebar; a click saves one. */
export class AttachmentViewer {
  readonly #tree: TreeView

  constructor(
    container: HTMLElement,
    private readonly downloadManager: DownloadManager,
    private readonly context: ChromeContext,
  ) {
    this.#tree = new TreeView(container)
  }

  render(attachments: Record<string, Attachment> | null) {
    const files = Object.values(attachments ?? {}).sort((a, b) => a.filename.localeCompare(b.filename))
    this.#tree.show(files.map((file) => ({ content: this.#createButton(file) })))
    this.context.eventBus.dispatch('attachmentsloaded', { source: this, count: files.length })
  }

  reset() {
    this.#tree.show([])
  }

  #createButton({ filename, content }: Attachment) {
    const button = document.createElement('button')
    button.type = 'button'
    button.textContent = filename
    button.addEventListener('click', () =>
      this.downloadManager.downloadData(content, filename, 'application/octet-stream'),
    )
    return button
  }
}
