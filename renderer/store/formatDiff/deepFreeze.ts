/** Freezes a record and everything in it. Vue then leaves it alone, where it would wrap every box in a proxy. */
export function deepFreeze<T extends object>(object: T): T {
  if (Array.isArray(object)) {
    for (const value of object) freezeValue(value)
  } else {
    for (const name of Object.getOwnPropertyNames(object)) freezeValue(Reflect.get(object, name))
  }
  Object.freeze(object)
  return object
}

function freezeValue(value: unknown): void {
  if (typeof value === 'object' && value !== null) deepFreeze(value)
}
