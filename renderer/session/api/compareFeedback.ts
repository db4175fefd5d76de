/*
 * Reads, changes and pushes the feedback on the differences of one comparison.
 */
import type { DiffId } from '../protocol/DiffRecord'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id } from '../request/types'
import { aboutShownResult } from './aboutShownResult'

/** The differences that were judged wrong. */
export function getCompareFeedback(compareId: Id) {
  return request<ApiEnvelope<{ wrong: DiffId[] }>>({ url: path`/datasets/${compareId}/feedback` })
}

/**
 * Names a difference by its id, which a rerun can make invalid, so it goes through
 * aboutShownResult; the other two requests name just the comparison.
 */
export function updateCompareFeedback(compareId: Id, data: { id: DiffId; type: 'correct' | 'wrong' }) {
  return aboutShownResult(request({ url: path`/datasets/${compareId}/feedback`, method: 'PUT', data }))
}

export function pushCompareFeedback(compareId: Id, data: { force?: boolean }) {
  return request({ url: path`/datasets/${compareId}/feedback/push`, method: 'POST', data })
}
