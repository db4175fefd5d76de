/** The release notes lie on the content server, which has a token of its own and no part in the session. */
export function isReleaseNotesAddress(url: string): boolean {
  return isCompleteAddress(url) && url.includes('/tavrelle-changelogs')
}

export function isCompleteAddress(url: string): boolean {
  return /^https?:\/\//i.test(url)
}

/** The base address of the demo comparison's files, which are shipped with the pages. */
export function isDemoBase(baseURL: string | undefined): boolean {
  return Boolean(baseURL?.includes('static/data/demo'))
}
