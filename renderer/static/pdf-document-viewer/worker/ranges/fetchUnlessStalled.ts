/** How long a server may stay silent, before its headers or within a body, until it counts as gone. */
export const STALL_LIMIT_MS = 60_000

/** `fetch`, failing when the server stops answering. A slow answer may take as long as it keeps coming. */
export async function fetchUnlessStalled(address: string, init: RequestInit = {}): Promise<Response> {
  const stall = new AbortController()
  const watch = <T>(step: Promise<T>) => {
    const timer = setTimeout(() => stall.abort(new Error("The document's server stopped answering")), STALL_LIMIT_MS)
    return step.finally(() => clearTimeout(timer))
  }

  const signal = init.signal ? AbortSignal.any([init.signal, stall.signal]) : stall.signal
  const response = await watch(fetch(address, { ...init, signal }))
  if (!response.body || !response.ok || response.status === 204) return response
  const reader = response.body.getReader()
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { done, value } = await watch(reader.read())
      if (done) controller.close()
      else controller.enqueue(value)
    },
    cancel: (reason) => reader.cancel(reason),
  })
  return new Response(body, response)
}
