/*
 * Turns a document's outline into a tree of links and keeps the entry for the current page
 * selected. Rendering builds the nodes recursively and notes each link that has a destination; the
 * page lookup later searches that same list. Selection comes from a click or from the
 * `currentoutlineitem` event, which resolves the destinations anew.
 */
import type { PDFDocumentProxy } from '../pdfLibrary'
import type { PDFLinkService } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { type TreeNode, TreeView } from './TreeView'

type OutlineItem = Awaited<ReturnType<PDFDocumentProxy['getOutline']>>[number]
type Destination = NonNullable<OutlineItem['dest']>

/** The document's bookmarks in the sidebar. */
export class OutlineViewer {
  readonly #tree: TreeView
  #pdfDocument: PDFDocumentProxy | null = null
  /** The links that lead into the document, in reading order. */
  #links: { link: HTMLElement; dest: Destination }[] = []

  constructor(
    container: HTMLElement,
    private readonly linkService: PDFLinkService,
    private readonly context: ChromeContext,
  ) {
    this.#tree = new TreeView(container)
    const { eventBus, signal } = context
    eventBus._on('toggleoutlinetree', () => this.#tree.toggleAll(), { signal })
    eventBus._on('currentoutlineitem', () => void this.#selectCurrentItem(), { signal })
  }

  render(outline: OutlineItem[] | null, pdfDocument: PDFDocumentProxy) {
    // Must come before the nodes are built, because `#toNode` appends to `#links`.
    this.reset()
    this.#pdfDocument = pdfDocument
    this.#tree.show((outline ?? []).map(this.#toNode))
    this.context.eventBus.dispatch('outlineloaded', { source: this, count: outline?.length ?? 0 })
  }

  reset() {
    this.#pdfDocument = null
    this.#links = []
    this.#tree.show([])
  }

  readonly #toNode = (item: OutlineItem): TreeNode => {
    const link = document.createElement('a')
    link.textContent = item.title.replaceAll('\0', '').trim() || this.context.l10n.format('untitled_item')
    link.classList.toggle('bold', item.bold)
    link.classList.toggle('italic', item.italic)
    // The library gives a `url` only for the schemes that are safe to follow.
    if (item.url) this.linkService.addLinkAttributes(link, item.url, true)
    else if (item.dest) this.#linkToDestination(link, item.dest)
    // The item's own link is noted before this recursion reaches its children, which gives
    // `#links` its reading order. A negative count such as -3 starts the branch closed; a missing
    // one counts as 0 and leaves it open.
    return { content: link, children: item.items.map(this.#toNode), collapsed: (item.count ?? 0) < 0 }
  }

  #linkToDestination(link: HTMLAnchorElement, dest: Destination) {
    this.#links.push({ link, dest })
    link.href = this.linkService.getDestinationHash(dest)
    link.addEventListener('click', (event) => {
      event.preventDefault()
      this.#tree.select(link)
      void this.linkService.goToDestination(dest)
    })
  }

  /** Selects the bookmark of the section that the current page lies in. */
  async #selectCurrentItem() {
    const pdfDocument = this.#pdfDocument
    if (!pdfDocument) return
    const links = this.#links
    const pageNumbers = await Promise.all(links.map(({ dest }) => findPageNumber(pdfDocument, dest)))
    // Another document may have been rendered during the lookup, and these links would then belong
    // to a tree no longer shown.
    if (pdfDocument !== this.#pdfDocument) return
    const reached = pageNumbers.filter((pageNumber) => pageNumber <= this.linkService.page)
    // With links to pages 1, 3, 3 and 7 and page 5 in view, the reached pages are 1, 3 and 3, so
    // the last link to page 3 wins. NaN fails the comparison above. If nothing is reached, the
    // maximum is -Infinity, the index -1 and `current` undefined.
    const current = links[pageNumbers.lastIndexOf(Math.max(...reached))]
    if (current) this.#tree.select(current.link)
  }
}

/** NaN for a destination that leads nowhere. */
async function findPageNumber(pdfDocument: PDFDocumentProxy, dest: Destination) {
  try {
    const page = (typeof dest === 'string' ? await pdfDocument.getDestination(dest) : dest)?.[0]
    // An integer is a zero-based page index, so 4 becomes page 5; anything else is looked up as a
    // page reference.
    return (Number.isInteger(page) ? page : await pdfDocument.getPageIndex(page)) + 1
  } catch {
    return Number.NaN
  }
}
