import { createClient } from '@bridge/createClient'
import type { Client, ShellMessage } from '@bridge/types'
import { httpOutcome } from '@main/request/httpOutcome'
import { RequestCarrier } from '@main/request/RequestCarrier'
import { ClientRequest } from '@platform/desktop/net/ClientRequest'
import { CookieJar } from 'tough-cookie'

/** The main process's request carrier with a cookie jar of its own and no log. */
export function createNodeCarrier(): RequestCarrier {
  const cookies = new CookieJar()
  return new RequestCarrier((options) => new ClientRequest(options, cookies), { info() {}, warn() {}, error() {} })
}

/** A `Client` for tests in Node: its requests go through the real carrier, its other operations do nothing. */
export function createNodeClient(onMessage: (message: ShellMessage) => void): Client {
  const carrier = createNodeCarrier()
  const send = (message: ShellMessage) => onMessage(structuredClone(message))
  return {
    ...createClient({
      send() {},
      // copied as between the processes, so that a request which cannot cross fails here too
      invoke: (_, request) => httpOutcome(carrier.handleHttpRequest(structuredClone(request), send)),
    }),
    httpStream: (request) => carrier.handleHttpStreamRequest(structuredClone(request), send),
    cancelHttpRequest: (token) => carrier.cancelRequest(token),
  }
}
