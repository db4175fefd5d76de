import { shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { failureMessage } from '@/session/errors/failureMessage'
import { showFailure } from '@/session/errors/showFailure'
import type { Paged } from '@/session/request/types'

interface PagedRowsOptions {
  /**
   * By what `fetchPage` selects the rows: page, size and search. After a failed load it is again that of the rows on
   * the screen.
   */
  selection?: object
  /** Stands for a failure that gives no reason. */
  failureText?: string
}

/** One page of a list that the server pages. Late answers are dropped; a failure is shown and leaves the rows. */
export function usePagedRows<Row>(
  fetchPage: () => Promise<Paged<Row>>,
  { selection = {}, failureText }: PagedRowsOptions = {},
) {
  const rows = shallowRef<readonly Row[]>([])
  const total = shallowRef(0)
  const isLoading = shallowRef(false)
  /** Why the last load brought no rows; empty when it did. */
  const failure = shallowRef('')
  const loads = new LoadCounter(useLifetime())
  let shownSelection = {}

  /** Loads the rows again without covering the table, and rejects when that fails. */
  async function refresh() {
    const asked = { ...selection }
    try {
      return await loads.load('page', fetchPage(), (page) => {
        if (!Array.isArray(page.items)) throw new TypeError('The answer has no rows')
        rows.value = page.items
        total.value = page.total
        isLoading.value = false
        failure.value = ''
        shownSelection = asked
      })
    } catch (error) {
      Object.assign(selection, shownSelection)
      throw error
    }
  }

  /**
   * The table is `covered` meanwhile, and a `quiet` failure is not told. True when its rows are shown: it neither failed
   * nor was overtaken.
   */
  async function load({ covered = true, quiet = false } = {}): Promise<boolean> {
    if (covered) isLoading.value = true
    try {
      return (await refresh()) !== undefined
    } catch (error) {
      isLoading.value = false
      failure.value = quiet ? failureMessage(error, failureText) : showFailure(error, failureText)
      return false
    }
  }

  /** For when a row couldn't be removed: it may be gone already, deleted in another tab. */
  const lookAgain = () => load({ covered: false, quiet: true })

  return { rows, total, isLoading, failure, load, lookAgain, refresh, dropLoads: () => loads.reset() }
}
