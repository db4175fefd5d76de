import DOMPurify, { type Config } from 'dompurify'
import { dropFileAddresses } from './dropFileAddresses'
import { NODE_ATTRIBUTE, SHEET_ATTRIBUTE } from './serverAttributes'

/** What the cleaner puts before a document's ids, so that none can stand in for a global or an icon of the client. */
export const DOCUMENT_ID_PREFIX = 'user-content-'

/** Beyond scripts, frames, objects, event handlers and script addresses, which the cleaner never lets through. */
const RULES = {
  FORBID_TAGS: ['form', 'input', 'button', 'select', 'textarea', 'dialog', 'audio', 'video', 'map', 'area', 'style'],
  FORBID_ATTR: ['popover', 'tabindex'],
  // the other data attributes include those of our marks, which a document could forge
  ALLOW_DATA_ATTR: false,
  ADD_ATTR: [NODE_ATTRIBUTE, SHEET_ATTRIBUTE],
  // these two are no addresses, although a sheet named "Q1: plan" reads like one
  ADD_URI_SAFE_ATTR: [NODE_ATTRIBUTE, SHEET_ATTRIBUTE],
  SANITIZE_NAMED_PROPS: true,
} satisfies Config

export interface CleanDocument {
  /** Holds the content. It belongs to a document without a window, where nothing loads or runs. */
  body: HTMLElement
  /** Styles that are not yet confined to the document: they reach the page only through `addStyleTagWithPrefix`. */
  styles: HTMLStyleElement[]
}

/** Takes out of a document's HTML, which anybody may have uploaded, everything that does more than show. */
export function cleanDocumentHtml(html: string): CleanDocument {
  const { body } = document.implementation.createHTMLDocument()
  body.innerHTML = html
  const styles = [...body.querySelectorAll('style')]
  for (const element of body.querySelectorAll('style, title')) element.remove()

  body.replaceChildren(DOMPurify.sanitize(body.innerHTML, { ...RULES, RETURN_DOM_FRAGMENT: true }) ?? '')
  for (const link of body.querySelectorAll('a')) confineLink(link)
  dropFileAddresses(body, styles)
  return { body, styles }
}

/** Followed in place, any link would leave the comparison: even "#chapter" is a route to the client. */
function confineLink(link: Element) {
  link.removeAttribute('xlink:href')
  if (/^(https?|mailto):/i.test(link.getAttribute('href') ?? '')) {
    link.setAttribute('target', '_blank')
    link.setAttribute('rel', 'noopener noreferrer')
  } else {
    link.removeAttribute('href')
  }
}
