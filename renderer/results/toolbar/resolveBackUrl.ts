/** The address that `backUrl` names, unless it is neither a web page nor one of this client: a script, say. */
export function resolveBackUrl(backUrl: unknown, pageAddress: string): string | undefined {
  if (typeof backUrl !== 'string' || backUrl === '') return undefined
  try {
    const page = new URL(pageAddress)
    const target = new URL(backUrl, page)
    // Not by `origin`, which reads "null" for a script address and for a page of a private scheme alike.
    const isOwn = target.protocol === page.protocol && target.host === page.host
    return isOwn || ['http:', 'https:'].includes(target.protocol) ? target.href : undefined
  } catch {
    return undefined
  }
}
