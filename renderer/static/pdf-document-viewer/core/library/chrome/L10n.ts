import { enUS } from './locales/enUS'
import { zhCN } from './locales/zhCN'

export type L10nArgs = Record<string, string | number>

/** A key "id.suffix" holds the text for this attribute of the element; the plain id holds its content. */
const TRANSLATED_ATTRIBUTES = ['title', 'placeholder', 'aria-label']

/** The viewer's own texts in one locale. They ship with the code, so no page waits for a request. */
export class L10n {
  readonly #locale: string
  readonly #texts: Record<string, string>

  constructor(locale: string) {
    this.#locale = locale
    this.#texts = locale.toLowerCase().startsWith('zh') ? zhCN : enUS
  }

  getLanguage() {
    return this.#locale
  }

  /** The text of an id with each `{name}` filled in; an unknown id stands for itself. */
  format(id: string, args: L10nArgs = {}): string {
    return (this.#texts[id] ?? id).replace(/\{(\w+)\}/g, (mark, name: string) => String(args[name] ?? mark))
  }

  /** Translates every element below `root` that has a `data-l10n-id`. One without a text keeps its English default. */
  async translate(root: Element) {
    for (const element of root.querySelectorAll<HTMLElement>('[data-l10n-id]')) {
      const { l10nId = '', l10nArgs = '{}' } = element.dataset
      const args: L10nArgs = JSON.parse(l10nArgs)
      if (l10nId in this.#texts) element.textContent = this.format(l10nId, args)
      for (const attribute of TRANSLATED_ATTRIBUTES) {
        const id = `${l10nId}.${attribute}`
        if (id in this.#texts) element.setAttribute(attribute, this.format(id, args))
      }
    }
  }

  // The library's page views call these around adding a layer. Nothing here watches the page, so nothing has to pause.
  pause() {}
  resume() {}
}

/** Leaves the English defaults as they are. */
export const NullL10n = new L10n('en-US')
