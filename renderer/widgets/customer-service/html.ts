/**
 * A message has two forms. In stored HTML a picture has no address, only its object name; in shown HTML it has both,
 * for the address differs between browser and desktop client.
 */
import DOMPurify from 'dompurify'
import { fetchImageUrl } from './api'

/** Text, its structure, links and pictures. No styles, classes or ids, with which a text could cover the page. */
const TAGS = `a img div span p br hr h1 h2 h3 h4 h5 h6 ul ol li b i u s strong em del sub sup code pre blockquote
  table thead tbody tr th td`.split(/\s+/)
const PLAIN_ATTRIBUTES = ['data-object', 'alt', 'title', 'start', 'colspan', 'rowspan', 'align']

export const OUTSIDE_ADDRESS = /^(https?:\/\/|mailto:)/i

/** The nodes belong to a document of their own, where nothing loads or runs. */
function parseClean(html: string): HTMLElement {
  const clean = DOMPurify.sanitize(html, {
    ALLOWED_TAGS: TAGS,
    ALLOWED_ATTR: ['href', 'src', ...PLAIN_ATTRIBUTES],
    ADD_URI_SAFE_ATTR: PLAIN_ATTRIBUTES,
    ALLOWED_URI_REGEXP: OUTSIDE_ADDRESS,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
  return new DOMParser().parseFromString(`<body>${clean}`, 'text/html').body
}

export function setImageObject(image: HTMLImageElement, name: string): void {
  image.dataset.object = name
}

export const getImageObject = (image: HTMLImageElement) => image.dataset.object

/** Makes an element show an uploaded picture. */
export function showImageObject(image: HTMLImageElement, name: string, prefix: string): void {
  setImageObject(image, name)
  image.crossOrigin = 'anonymous'
  image.src = fetchImageUrl(name, prefix)
}

/** Shown HTML, safe to insert into the page, of any HTML. */
export function formatHtmlFromApi(content: string, prefix = '', { hideImage = false } = {}): string {
  const body = parseClean(content)
  for (const image of body.querySelectorAll('img')) {
    const name = getImageObject(image)
    if (hideImage) image.replaceWith('[图片]')
    else if (name) showImageObject(image, name, prefix)
    else if (!image.hasAttribute('src')) image.remove()
  }
  return body.innerHTML
}

/** Stored HTML of an editor's text. A picture may stand within a line's element: Enter before it puts it there. */
export function formatHTMLForApi(text: string): string {
  const body = parseClean(text)
  for (const image of body.querySelectorAll('img[data-object]')) {
    for (const name of image.getAttributeNames()) if (name !== 'data-object') image.removeAttribute(name)
  }
  return body.innerHTML
}
