import { setHidden } from './elementStates'

export interface TreeNode {
  /** What the row shows: a link, a label or a text. */
  content: HTMLElement
  children?: TreeNode[]
  collapsed?: boolean
}

/** The collapsible list that the sidebar's outline, attachments and layers are shown in. */
export class TreeView {
  constructor(private readonly container: HTMLElement) {}

  show(nodes: TreeNode[]) {
    this.container.classList.toggle(
      'nested',
      nodes.some(({ children }) => children?.length),
    )
    this.container.replaceChildren(createRows(nodes))
  }

  /** Collapses every branch when one is open, else opens them all. */
  toggleAll() {
    const expand = !this.container.querySelector(':scope > .treeItem > .treeItemToggler[aria-expanded="true"]')
    for (const toggler of this.container.querySelectorAll('.treeItemToggler')) expandBranch(toggler, expand)
  }

  /** Marks the row that shows `content`, opens the branches above it and brings it into view. */
  select(content: HTMLElement) {
    this.container.querySelector('[aria-current]')?.removeAttribute('aria-current')
    content.setAttribute('aria-current', 'location')
    for (
      let branch = content.closest('.treeItems');
      branch;
      branch = branch.parentElement?.closest('.treeItems') ?? null
    ) {
      const toggler = branch.parentElement?.firstElementChild
      if (toggler) expandBranch(toggler, true)
    }
    content.scrollIntoView({ block: 'nearest' })
  }
}

function expandBranch(toggler: Element, expanded: boolean) {
  toggler.setAttribute('aria-expanded', String(expanded))
  const branch = toggler.parentElement?.lastElementChild
  if (branch) setHidden(branch, !expanded)
}

function createRows(nodes: TreeNode[]) {
  const rows = document.createDocumentFragment()
  for (const { content, children, collapsed } of nodes) {
    const row = document.createElement('div')
    row.className = 'treeItem'
    content.classList.add('treeItemContent')
    row.append(content)
    rows.append(row)
    if (!children?.length) continue

    const branch = document.createElement('div')
    branch.className = 'treeItems'
    branch.append(createRows(children))
    const toggler = document.createElement('button')
    toggler.type = 'button'
    toggler.className = 'treeItemToggler'
    toggler.setAttribute('aria-label', content.textContent)
    toggler.addEventListener('click', () => expandBranch(toggler, toggler.getAttribute('aria-expanded') !== 'true'))
    row.prepend(toggler)
    row.append(branch)
    expandBranch(toggler, !collapsed)
  }
  return rows
}
