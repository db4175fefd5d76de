import { z } from 'zod'
import { asPdf } from '../documents/documentFormat'
import type { ServiceContext } from '../ServiceContext'
import { fileId, type StoredComparison } from '../storage/StoredComparison'
import { readDocumentText } from './DocumentText'
import { searchText } from './searchText'

/** True or false: a query spells it, a body has it as it is. */
const Flag = z.union([z.boolean(), z.stringbool()]).default(false)
const Search = z.object({ word: z.string().max(500), whole_word: Flag, case_sensitive: Flag })

/** The texts of a finished comparison's documents, as its owner and the visitors of its share both read them. */
export function textViews({ comparisons }: ServiceContext, comparison: StoredComparison) {
  function text(id: number | string) {
    comparisons.requireResult(comparison)
    return readDocumentText(asPdf(comparisons.file(id, comparison)).path)
  }

  return {
    text,
    texts: () => Promise.all([text(fileId(comparison.id, 1)), text(fileId(comparison.id, 2))]),
    search: async (id: string, conditions: unknown) => searchText(await text(id), Search.parse(conditions)),
  }
}
