const FIRST_PAUSE_MS = 5000
const LONGEST_PAUSE_MS = 300_000

/** Calls until a call succeeds or the signal is aborted, with a pause after each failure that is twice the last one. */
export async function keepTrying(call: () => Promise<unknown>, signal: AbortSignal): Promise<void> {
  for (let pause = FIRST_PAUSE_MS; !signal.aborted; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
    try {
      await call()
      return
    } catch (failure) {
      console.error(failure)
    }
    await new Promise((resolve) => setTimeout(resolve, pause))
  }
}
