// As text, so that a program which never makes a container does not ship its styles.
import layoutStyles from './container.css?inline'

/** The elements and style sheets of a container, from one `render` until it is destroyed. */
export class ContainerLayout {
  readonly root = createDiv('pdf-viewer-container')
  readonly leftColumn = createDiv('col left')
  readonly centerSlot = createSlot('center')
  readonly rightTopSlot = createSlot('right-top')
  readonly splitLine = createDiv('split-line')
  readonly tabSlot = createSlot('right-tab')
  readonly subColumn = createDiv('col sub-document')
  readonly #styleSheets: HTMLStyleElement[] = []

  constructor(host: HTMLElement) {
    const rightColumn = createDiv('col')
    rightColumn.style.width = '50%'
    this.splitLine.draggable = true
    rightColumn.append(this.rightTopSlot, this.splitLine, this.tabSlot, this.subColumn)
    this.root.append(this.leftColumn, this.centerSlot, rightColumn)
    this.addStyleSheet(layoutStyles)
    host.append(this.root)
  }

  addStyleSheet(css: string): void {
    const sheet = Object.assign(document.createElement('style'), { type: 'text/css', textContent: css })
    this.#styleSheets.push(document.head.appendChild(sheet))
  }

  remove(): void {
    for (const element of [this.root, ...this.#styleSheets]) element.remove()
  }
}

function createDiv(className: string): HTMLDivElement {
  return Object.assign(document.createElement('div'), { className })
}

function createSlot(name: string): HTMLSlotElement {
  return Object.assign(document.createElement('slot'), { name })
}
