/** A promise together with the means to settle it from outside. */
export interface Capability<T = void> {
  readonly promise: Promise<T>
  readonly settled: boolean
  resolve(value: T | PromiseLike<T>): void
  reject(reason?: unknown): void
}

export function createCapability<T = void>(): Capability<T> {
  let settled = false
  let resolvePromise: Capability<T>['resolve']
  let rejectPromise: Capability<T>['reject']
  // The Promise constructor runs this callback synchronously, so both functions are assigned
  // before the object below is returned.
  const promise = new Promise<T>((resolve, reject) => {
    resolvePromise = resolve
    rejectPromise = reject
  })
  return {
    promise,
    // A getter reads the variable at each access; a plain property would stay at false.
    get settled() {
      return settled
    },
    resolve(value) {
      // True from the first call on, even when the value is a promise still pending.
      settled = true
      resolvePromise(value)
    },
    reject(reason) {
      settled = true
      rejectPromise(reason)
    },
  }
}
