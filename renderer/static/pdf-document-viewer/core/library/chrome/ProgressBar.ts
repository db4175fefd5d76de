import { setHidden } from './elementStates'

/** The thin bar that grows while a document loads. */
export class ProgressBar {
  constructor(readonly bar: HTMLElement) {
    this.hide()
  }

  /** `percent` is NaN while the document's size is unknown. */
  show(percent: number) {
    this.bar.classList.toggle('indeterminate', Number.isNaN(percent))
    this.bar.style.setProperty('--progress', `${Math.min(percent || 0, 100)}%`)
    setHidden(this.bar, false)
  }

  hide() {
    setHidden(this.bar, true)
  }

  /** Keeps the bar clear of the scroll bar beside the page holder. */
  setWidth(pageHolder: HTMLElement) {
    const scrollBarWidth = (pageHolder.parentElement?.offsetWidth ?? 0) - pageHolder.offsetWidth
    this.bar.style.setProperty('--end-offset', `${Math.max(scrollBarWidth, 0)}px`)
  }
}
