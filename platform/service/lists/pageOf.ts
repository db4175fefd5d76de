import { z } from 'zod'
import { optionalNumber } from './optionalField'

/** The fields that `pageOf` reads, to be spread into a list's schema. Pages count from 1; a size of 0 lists everything. */
export const PAGING = { page: optionalNumber, size: optionalNumber }
export const Paging = z.object(PAGING)

export function pageOf<Row>(found: Row[], { page = 1, size = 10 }: z.infer<typeof Paging>) {
  return { total: found.length, items: size > 0 ? found.slice((page - 1) * size, page * size) : found }
}
