export interface PageElement {
  pageNumber: number
  index: number
}

/** `page` counts from 0. */
export type ElementRecords = Iterable<{ page: number; index: number }> | AsyncIterable<{ page: number; index: number }>

/** Groups come in the order in which their pages first occur. A record before the first page ends the reading. */
export async function groupElementsByPage(records: ElementRecords): Promise<PageElement[][]> {
  const groups = new Map<number, PageElement[]>()
  for await (const { page, index } of records) {
    const pageNumber = page + 1
    if (pageNumber <= 0) break
    groups.set(pageNumber, [...(groups.get(pageNumber) ?? []), { pageNumber, index }])
  }
  return [...groups.values()]
}
