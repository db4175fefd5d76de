import { isEqual } from 'lodash-es'
import { onScopeDispose, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { isRecord } from '@/base/values/isRecord'
import { failureMessage } from '@/session/errors/failureMessage'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'
import type { Paged } from '@/session/request/types'
import { type ListStream, openListStream } from './openListStream'

interface ListSource {
  /** By what `getQuery` selects the rows. After a failed load it is again that of the rows on the screen. */
  selection: object
  getQuery(): CompareListQuery | Promise<CompareListQuery>
  fetchPage(query: CompareListQuery): Promise<Paged<CompareRecord>>
  showPage(page: Paged<CompareRecord>): void
  showUpdate(row: CompareRecord): void
}

export interface LoadOptions {
  /** Covers the table until the rows are there. */
  loading?: boolean
  /** A failure is not shown. */
  quiet?: boolean
  /** Called once, when the rows are there. A stream may go on long after that. */
  onLoaded?(): void
}

/** A stream that has not brought its rows after this long is taken to be held back by a buffering proxy. */
const STREAM_PATIENCE_MS = 5000

/** The loads of one list, by event stream or by plain request. Only the newest one is heard. */
export function useListLoads({ selection, getQuery, fetchPage, showPage, showUpdate }: ListSource) {
  const isLoading = shallowRef(true)
  /** Why there are no rows under the cover; empty once a load has brought them. */
  const failure = shallowRef('')
  const lifetime = useLifetime()
  const loads = new LoadCounter(lifetime)
  /** Whether the newest load has been overtaken by a later one, or by the end of the page. */
  let isNewestLate = loads.begin('page')
  let shownSelection = {}
  let stream: ListStream | undefined
  let silenceTimer: ReturnType<typeof setTimeout> | undefined
  let areStreamsSilent = false

  function displaceRunningLoad() {
    clearTimeout(silenceTimer)
    stream?.cancel()
    stream = undefined
    isNewestLate = loads.begin('page')
    return isNewestLate
  }

  function show(page: Paged<CompareRecord>, asked: object) {
    showPage(page)
    shownSelection = asked
    isLoading.value = false
    failure.value = ''
  }

  /** Waits for the stream's end, and ends one that stays silent. The list then goes on without streams. */
  async function follow({ ended, cancel }: ListStream, hasSpoken: () => boolean) {
    const timer = setTimeout(() => {
      if (hasSpoken()) return
      areStreamsSilent = true
      cancel()
    }, STREAM_PATIENCE_MS)
    silenceTimer = timer
    await ended.finally(() => clearTimeout(timer))
  }

  /** Resolves when the load is over, which for a stream is when that has ended. */
  async function load({ loading = true, quiet, onLoaded }: LoadOptions = {}): Promise<void> {
    if (lifetime.aborted) return
    const isOvertaken = displaceRunningLoad()
    const asked = { ...selection }
    let isLoaded = false
    function onPage(page: Paged<CompareRecord>) {
      if (isOvertaken()) return
      show(page, asked)
      if (!isLoaded) onLoaded?.()
      isLoaded = true
    }

    if (loading) isLoading.value = true
    try {
      const query = await getQuery()
      if (!isOvertaken() && featurePerimeter.enableCompareListEventStream() && !areStreamsSilent) {
        stream = openListStream(query, { onInitial: onPage, onUpdate: showUpdate })
        await follow(stream, () => isLoaded)
      }
      // A stream fails without a word. The plain request brings the rows, or the reason, or leads to sign-in.
      if (!isOvertaken() && !isLoaded) onPage(await fetchPage(query))
    } catch (error) {
      if (isOvertaken()) return
      Object.assign(selection, shownSelection)
      if (isRecord(error) && error.name === 'AbortError') return
      const reason = quiet ? failureMessage(error) : showFailure(error)
      // What was not covered still stands there. The cover may be that of a load which this one has displaced.
      if (isLoading.value) failure.value = reason
    } finally {
      if (!isOvertaken()) {
        stream = undefined
        isLoading.value = false
      }
    }
  }

  /** Fetches the page again beside whatever stream is open. Rejects when that fails. */
  async function refresh(): Promise<void> {
    const isOvertaken = isNewestLate
    const asked = { ...selection }
    const page = await fetchPage(await getQuery())
    // a load that has failed meanwhile has gone back to an earlier selection
    if (!isOvertaken() && isEqual(asked, selection)) show(page, asked)
  }

  onScopeDispose(displaceRunningLoad)

  return { isLoading, failure, load, refresh, hasOpenStream: () => stream !== undefined }
}
