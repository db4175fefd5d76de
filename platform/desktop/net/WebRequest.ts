import type { FramePlace } from '@main/isOwnFrame'

export interface WebRequestDetails {
  url: string
  frame: FramePlace
  requestHeaders: Record<string, string>
}

export interface Decision {
  cancel?: boolean
  requestHeaders?: Record<string, string>
}

type Listener = (details: WebRequestDetails, decide: (decision: Decision) => void) => void

const letPass: Listener = (_, decide) => decide({})

/** Electron's `webRequest`. As there, an event has one listener, the last one given. */
export class WebRequest {
  #beforeRequest = letPass
  #beforeSendHeaders = letPass

  onBeforeRequest(listener: Listener) {
    this.#beforeRequest = listener
  }

  onBeforeSendHeaders(listener: Listener) {
    this.#beforeSendHeaders = listener
  }

  /** What the main process wants done with a request. */
  async ask(details: WebRequestDetails): Promise<Decision> {
    const ask = (listener: Listener) => new Promise<Decision>((resolve) => listener(details, resolve))
    const { cancel } = await ask(this.#beforeRequest)
    return cancel ? { cancel } : ask(this.#beforeSendHeaders)
  }
}
