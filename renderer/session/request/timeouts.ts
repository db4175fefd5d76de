/**
 * How long the server may stay silent in the browser, unless a request says otherwise. An answer that keeps coming may take
 * as long as its line needs. In milliseconds, like both.
 */
export const BROWSER_TIMEOUT_MS = 120_000

/**
 * How long a poll waits for an answer. The desktop's road has no time-out of its own: one answer that never comes would
 * end the poll for good. Given up like this the request is cancelled, so that no late answer can overwrite a newer one.
 */
export const POLL_TIMEOUT_MS = BROWSER_TIMEOUT_MS
