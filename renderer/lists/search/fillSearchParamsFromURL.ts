import { useRoute } from 'vue-router'
import { formateQueryParams } from '../searchQuery'

/** Lays the search of the current address over a list's initial one. To be called while the list is set up. */
export function fillSearchParamsFromURL(searchParams: object): void {
  Object.assign(searchParams, formateQueryParams(useRoute().query))
}
