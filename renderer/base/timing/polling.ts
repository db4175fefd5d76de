interface PollingOptions {
  /** Make the first call at once instead of after one delay. */
  leading?: boolean
  /** Count the delay from the end of a call, so that calls never overlap. */
  queue?: boolean
}

/**
 * Calls back every `delay` milliseconds, failures or not, until the returned function is called.
 * What it waits for must come to an end, so requests need a time-out.
 */
export function polling(callback: () => unknown, delay: number, options: PollingOptions = {}): () => void {
  const { leading = true, queue = true } = options
  let isClosed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  async function call() {
    try {
      await callback()
    } catch (error) {
      console.error(error)
    }
  }

  function schedule() {
    if (!isClosed) timer = setTimeout(tick, delay)
  }

  async function tick() {
    const running = call()
    if (queue) await running
    schedule()
  }

  if (leading) tick()
  else schedule()

  return () => {
    isClosed = true
    clearTimeout(timer)
  }
}
