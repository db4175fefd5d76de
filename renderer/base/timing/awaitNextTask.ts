/** Ends the running task, so that the page can paint and take input before the work goes on. */
export function awaitNextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve))
}
