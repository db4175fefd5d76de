export function isCompleteAddress(url: string): boolean {
  return /^https?:\/\//i.test(url)
}

/** The base address of the demo comparison's files, which are shipped with the pages. */
export function isDemoBase(baseURL: string | undefined): boolean {
  return Boolean(baseURL?.includes('static/data/demo'))
}
