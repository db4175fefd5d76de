import { injectIconSprite } from './injectIconSprite'

/** Puts the icons into the page as soon as it has a body. */
export function viewerStartup() {
  if (typeof window === 'undefined') return
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', injectIconSprite, { once: true })
  else injectIconSprite()
}
