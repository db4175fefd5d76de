import { vi } from 'vitest'
import { request } from '@/session/request/request'
import type { RequestOptions } from '@/session/request/types'

export interface SentRequest extends RequestOptions {
  /** Method and path: "GET /compares/12". */
  call: string
  /** Like `fail`, it resolves once whoever waited for the request has dealt with it. */
  answer(body?: unknown): Promise<void>
  fail(failure: unknown): Promise<void>
}

/** Resolves in a later task, by a way that browsers have too and that fake timers leave alone. */
function settle(): Promise<void> {
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve) => {
    port1.onmessage = () => resolve(port1.close())
    port2.postMessage(null)
  })
}

/** A call's body, or a function that gives it or rejects. */
type Answer = object | string | null | ((options: RequestOptions) => unknown)

/**
 * Plays the server for code that calls `request`; the test file must `vi.mock('@/session/request/request')`.
 * A call named in `answers` gets a copy of its body at once. Any other waits until the test answers it,
 * which puts the order of answers in the test's hands.
 */
export function scriptRequests(answers: Record<string, Answer> = {}) {
  const sent: SentRequest[] = []
  vi.mocked(request).mockImplementation(
    (options) =>
      new Promise((resolve, reject) => {
        const call = `${options.method ?? 'GET'} ${options.url}`
        const answer = (body: unknown) => {
          resolve(structuredClone(body))
          return settle()
        }
        const fail = (failure: unknown) => {
          reject(failure)
          return settle()
        }
        sent.push({ ...options, call, answer, fail })
        const given = answers[call]
        if (typeof given === 'function') Promise.resolve(given(options)).then(answer, fail)
        else if (call in answers) answer(given)
      }),
  )

  const sentTo = (call: string) => sent.filter((each) => each.call === call)

  function last(call: string): SentRequest {
    const found = sentTo(call).at(-1)
    if (!found) throw new Error(`${call} was not among ${sent.map((each) => each.call)}`)
    return found
  }
  return { sent, sentTo, last }
}
