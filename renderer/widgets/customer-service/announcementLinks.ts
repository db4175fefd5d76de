import { openInNewWindow } from '@/base/address/openInNewWindow'
import { OUTSIDE_ADDRESS } from './html'

/** A link never takes the client's own page away: it opens outside, or not at all. */
export function handleLinkClick(event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest('a') : null
  if (!link) return
  event.preventDefault()
  const address = link.getAttribute('href') ?? ''
  if (OUTSIDE_ADDRESS.test(address)) openInNewWindow(address)
}

/** Serves every link within the element, later ones too. */
export function addLinkListeners(element: HTMLElement): { destroy(): void } {
  element.addEventListener('click', handleLinkClick)
  return { destroy: () => element.removeEventListener('click', handleLinkClick) }
}
