import type { ChromeContext } from './ChromeContext'
import { TreeView } from './TreeView'

/** Attachments by their ids, as the library gives them. */
type Attachments = ReadonlyMap<string, { filename: string }>

/** The files embedded in the document, in the sidebar; a click saves one. */
export class AttachmentViewer {
  readonly #tree: TreeView

  constructor(
    container: HTMLElement,
    private readonly save: (id: string, filename: string) => void,
    private readonly context: ChromeContext,
  ) {
    this.#tree = new TreeView(container)
  }

  render(attachments: Attachments | null) {
    const files = [...(attachments ?? [])].sort(([, a], [, b]) => a.filename.localeCompare(b.filename))
    this.#tree.show(files.map(([id, { filename }]) => ({ content: this.#createButton(id, filename) })))
    this.context.eventBus.dispatch('attachmentsloaded', { source: this, count: files.length })
  }

  reset() {
    this.#tree.show([])
  }

  #createButton(id: string, filename: string) {
    const button = document.createElement('button')
    button.type = 'button'
    button.textContent = filename
    button.addEventListener('click', () => this.save(id, filename))
    return button
  }
}
