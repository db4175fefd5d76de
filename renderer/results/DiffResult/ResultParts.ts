import type { Ref } from 'vue'
import type PdfDiffCompare from '@/comparison/facades/PdfDiffCompare.vue'
import type { AddressFilter } from '../type-filter/filterOptions'

/** What the page asks of either filter panel. Each of the two has some of the optional operations. */
export interface FilterPanel {
  changeActiveDiffType(filter: AddressFilter): boolean
  followTypes?(types: readonly string[]): void
  giveWay?(): void
  resetMultiDisplay?(): void
  restoreChoice?(): void
}

/** The components of the page that its concerns steer. */
export interface ResultParts {
  pdfCompare: Readonly<Ref<InstanceType<typeof PdfDiffCompare> | null>>
  diffTypePanel: Readonly<Ref<FilterPanel | null>>
}
