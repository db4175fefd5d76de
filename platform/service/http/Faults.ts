import { setTimeout as sleep } from 'node:timers/promises'
import type { RequestHandler, Response } from 'express'
import { ApiError } from '../base/ApiError'
import { refuse } from './answer'

export interface Fault {
  /** Tested against method and path below the API's base: "GET /compares/1/data". */
  call: RegExp
  /** How many calls it hits; all of them when absent. */
  times?: number
  /** Milliseconds to wait, or something to wait for, before going on. */
  delay?: number | Promise<unknown>
  fail?: { status: number; type?: number; message?: string }
  /** Answers with status 200 and an error envelope of this message. */
  refuse?: string
  /** Answers with status 200 and this body in the service's place, as a gateway would. */
  standIn?: { type: string; body: string }
  /** Ends the connection without an answer, while an upload may still be arriving. */
  drop?: boolean
  /** Ends the connection after this many bytes of the answer's body. */
  cutAfter?: number
}

function cutShort(response: Response, limit: number) {
  const write = response.write.bind(response)
  let left = limit
  const pass = (chunk: unknown) => {
    if (left < 0 || !(typeof chunk === 'string' || chunk instanceof Uint8Array)) return true
    const bytes = Buffer.from(chunk)
    const kept = bytes.subarray(0, left)
    left -= bytes.length
    return write(kept, left < 0 ? () => response.destroy() : undefined)
  }
  const end = response.end.bind(response)
  response.write = pass
  response.end = (chunk?: unknown) => {
    pass(chunk)
    return left < 0 ? response : end()
  }
}

/** Lets a test ask for slow, failing and cut answers. */
export class Faults {
  readonly #left = new Map<Fault, number>()

  /** Returns the function that takes the fault away. */
  add(fault: Fault): () => void {
    this.#left.set(fault, fault.times ?? Number.POSITIVE_INFINITY)
    return () => this.#left.delete(fault)
  }

  readonly apply: RequestHandler = async (request, response, next) => {
    const call = `${request.method} ${request.path}`
    const hit = [...this.#left].find(([fault, left]) => left > 0 && fault.call.test(call))
    if (!hit) return next()
    const [fault, left] = hit
    this.#left.set(fault, left - 1)
    await (typeof fault.delay === 'number' ? sleep(fault.delay) : fault.delay)
    if (fault.drop) return void response.destroy()
    if (fault.fail) throw new ApiError(fault.fail.status, fault.fail.message ?? '服务器错误', fault.fail.type)
    if (fault.refuse) return void refuse(response, fault.refuse)
    if (fault.standIn) return void response.type(fault.standIn.type).end(fault.standIn.body)
    if (fault.cutAfter !== undefined) cutShort(response, fault.cutAfter)
    next()
  }
}
