import { setImmediate as settle } from 'node:timers/promises'
import { vi } from 'vitest'
import { request } from '@/session/request/request'
import type { RequestOptions } from '@/session/request/types'

export interface SentRequest extends RequestOptions {
  /** Method and path: "GET /compares/12". */
  call: string
  /** Both resolve once whoever waited for the request has dealt with it. */
  answer(body?: unknown): Promise<void>
  fail(failure: unknown): Promise<void>
}

/**
 * Plays the server for code that calls `request`; the test file must `vi.mock('@/session/request/request')`.
 * A call named in `answers` gets a copy of that body at once. Any other waits until the test answers it,
 * which puts the order of answers in the test's hands.
 */
export function scriptRequests(answers: Record<string, unknown> = {}) {
  const sent: SentRequest[] = []
  vi.mocked(request).mockImplementation(
    (options) =>
      new Promise((resolve, reject) => {
        const call = `${options.method ?? 'GET'} ${options.url}`
        const answer = (body: unknown) => settle(resolve(structuredClone(body)))
        sent.push({ ...options, call, answer, fail: (failure) => settle(reject(failure)) })
        if (call in answers) answer(answers[call])
      }),
  )

  function last(call: string): SentRequest {
    const found = sent.findLast((each) => each.call === call)
    if (!found) throw new Error(`${call} was not among ${sent.map((each) => each.call)}`)
    return found
  }
  return { sent, last }
}
