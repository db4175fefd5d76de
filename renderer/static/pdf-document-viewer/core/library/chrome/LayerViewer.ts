/*
 * Builds a tree of checkboxes from a document's optional content configuration. A changed checkbox
 * writes to that configuration and announces it on the bus. Restoring the defaults fetches a new
 * configuration, announces it and builds the tree anew.
 */
import type { PDFDocumentProxy } from '../pdfLibrary'
import type { OptionalContentConfig } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { type TreeNode, TreeView } from './TreeView'

/** The id of a layer, or a named group of entries. */
type LayerEntry = string | { name: string | null; order: LayerEntry[] }

/** The document's layers (optional content) in the sidebar, each with a checkbox. */
export class LayerViewer {
  readonly #tree: TreeView
  #pdfDocument: PDFDocumentProxy | null = null

  constructor(
    container: HTMLElement,
    private readonly context: ChromeContext,
  ) {
    this.#tree = new TreeView(container)
    context.eventBus._on('resetlayers', () => void this.#restoreDefaults(), { signal: context.signal })
  }

  /**
   * Without a configuration the tree is empty and the count is 0. The count covers top-level
   * entries: a group of three layers adds one.
   */
  render(config: OptionalContentConfig | null, pdfDocument: PDFDocumentProxy) {
    this.#pdfDocument = pdfDocument
    const order: LayerEntry[] = config?.getOrder() ?? []
    this.#tree.show(config ? order.map((entry) => this.#toNode(entry, config)) : [])
    this.context.eventBus.dispatch('layersloaded', { source: this, count: order.length })
  }

  /**
   * Forgetting the document also makes a restore that is still waiting drop its result.
   */
  reset() {
    this.#pdfDocument = null
    this.#tree.show([])
  }

  /**
   * An entry that is not an id becomes a heading without a checkbox, and its own entries are
   * converted by recursion to any depth.
   */
  #toNode(entry: LayerEntry, config: OptionalContentConfig): TreeNode {
    const { l10n } = this.context
    if (typeof entry !== 'string') {
      const content = document.createElement('span')
      content.textContent = entry.name ?? l10n.format('additional_layers')
      return { content, children: entry.order.map((child) => this.#toNode(child, config)) }
    }
    const { name, visible } = config.getGroup(entry)
    const checkbox = Object.assign(document.createElement('input'), { type: 'checkbox', checked: visible })
    checkbox.addEventListener('change', () => {
      // Only this layer changes, so that every checkbox goes on telling the truth.
      config.setVisibility(entry, checkbox.checked, false)
      this.#announce(config)
    })
    const content = document.createElement('label')
    content.append(checkbox, name || l10n.format('untitled_item'))
    return { content }
  }

  async #restoreDefaults() {
    const pdfDocument = this.#pdfDocument
    const config = await pdfDocument?.getOptionalContentConfig()
    // Another document may have been rendered, or this one reset, during the wait.
    if (!pdfDocument || !config || pdfDocument !== this.#pdfDocument) return
    this.#announce(config)
    // The old checkboxes are bound to the old configuration, so they are rebuilt around the new
    // one instead of being ticked anew.
    this.render(config, pdfDocument)
  }

  #announce(config: OptionalContentConfig) {
    this.context.eventBus.dispatch('optionalcontentconfig', { source: this, promise: Promise.resolve(config) })
  }
}
