import { checkShareLink } from './checkShareLink'
import { isEdition } from './edition'
import { isDesktop } from './isDesktop'

/** The base path of the pages, below which the API and the shipped files lie. */
export function getPathname(): string {
  if (isDesktop()) return '/'
  if (!checkShareLink().isShareLink) return location.pathname
  // Only the whole segment "s" marks a share: the pages may well be served below "/service/".
  return isEdition('SAMBRO', 'ORBEL')
    ? location.pathname.replace(/(?:\/tavrelle)?\/s\/\w+$/, '/tavrelle/')
    : location.pathname.replace(/\/s\/\w+$/, '/')
}
