/** Raised whenever a shipped resource changes, so that no browser serves an old one from its cache. */
const RESOURCE_VERSION = '0.8.87'

const L10N_TYPE = 'application/l10n'

export function createWorker(url: string | URL): Worker {
  return new Worker(url)
}

export function resolveResourceUrl(path: string, base: string | URL): string {
  return new URL(`${path}?version=${RESOURCE_VERSION}`, base).href
}

/** Announces the locale file in the page's head, unless the first such link already names it. */
export function addL10nResourceLink(href: string): void {
  const first = document.querySelector<HTMLLinkElement>(`link[type="${L10N_TYPE}"]`)
  const link = Object.assign(document.createElement('link'), { rel: 'resource', type: L10N_TYPE, href })
  if (first?.href !== link.href) document.head.append(link)
}
