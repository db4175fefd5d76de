/** A console line that a worker keeps to itself. Warnings and errors are written everywhere. */
export function logOnPage(...parts: unknown[]) {
  if (!('WorkerGlobalScope' in globalThis)) console.log(...parts)
}
