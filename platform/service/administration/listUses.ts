import { groupBy, sum } from 'lodash-es'
import { type ComparisonFigures, figuresOf } from '../storage/ComparisonFigures'
import type { ComparisonStore } from '../storage/ComparisonStore'
import { Kind, Status } from '../storage/StoredComparison'

/** One use of the service, as the statistics count it: a pair that was uploaded, or a repeat-check project. */
export interface Use extends ComparisonFigures {
  area: 'general' | 'similarity' | 'process'
  isPair: boolean
  isRemoved: boolean
  /** How many documents were uploaded for it. */
  files: number
  pages: number
}

type Counted = ComparisonFigures & Pick<Use, 'isRemoved'>

function ofPair(pair: Counted): Use {
  // a project's documents are in several of its pairs, and count once, with the project
  if (pair.places) return { ...pair, area: 'similarity', isPair: true, files: 0, pages: 0 }
  const pages = (pair.file1_page_count ?? 0) + (pair.file2_page_count ?? 0)
  return { ...pair, area: pair.isOfTask ? 'process' : 'general', isPair: true, files: 2, pages }
}

function ofProject(project: Counted, pairs: Counted[]): Use {
  const pagesByPlace = new Map<number, number>()
  for (const { places = [], file1_page_count = 0, file2_page_count = 0 } of pairs) {
    for (const [side, place] of places.entries()) {
      pagesByPlace.set(place, pagesByPlace.get(place) || [file1_page_count, file2_page_count][side])
    }
  }
  return {
    ...project,
    area: 'similarity',
    isPair: false,
    files: pagesByPlace.size,
    pages: sum([...pagesByPlace.values()]),
  }
}

/** All uses, oldest first and the removed ones last. A comparison that still awaits its upload is none. */
export function listUses(comparisons: ComparisonStore): Use[] {
  const all = [
    ...comparisons.all().map((comparison) => ({ ...figuresOf(comparison), isRemoved: false })),
    ...comparisons.removed().map((figures) => ({ ...figures, isRemoved: true })),
  ].filter(({ status }) => status !== Status.AWAIT_UPLOAD)
  const byParent = groupBy(all, 'parent')
  return all.flatMap((counted) => {
    if (counted.type === Kind.PROJECT) return ofProject(counted, byParent[counted.id] ?? [])
    return counted.type === Kind.PAIR ? ofPair(counted) : []
  })
}
