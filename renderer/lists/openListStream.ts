import { httpEvent } from '@/session/events/httpEvent'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'
import type { Paged } from '@/session/request/types'

export type CompareListEvent =
  { event: 'initial'; data: Paged<CompareRecord> } | { event: 'update'; data: CompareRecord }

export interface ListStreamListener {
  onInitial(page: Paged<CompareRecord>): void
  onUpdate(row: CompareRecord): void
}

export interface ListStream {
  /** Resolves when the stream ends, fails or is cancelled. */
  ended: Promise<void>
  /** No message is heard afterwards. */
  cancel(): void
}

let lastToken = 0

/** Asks for one page of comparisons, and then for every change of one of its rows. */
export function openListStream(query: CompareListQuery, { onInitial, onUpdate }: ListStreamListener): ListStream {
  // The desktop client tells streams apart by token, and several open within one millisecond.
  lastToken = Math.max(Date.now(), lastToken + 1)
  const lifetime = new AbortController()
  const cancel = () => lifetime.abort()

  const ended = httpEvent<CompareListEvent>('/compares', {
    params: { ...query, sse: true },
    signal: lifetime.signal,
    cancelToken: lastToken,
    onmessage({ event, data: message }) {
      if (event === 'message') return
      if (message.event === 'initial') onInitial(message.data)
      else if (message.event === 'update') onUpdate(message.data)
    },
  }).finally(cancel)
  return { ended, cancel }
}
