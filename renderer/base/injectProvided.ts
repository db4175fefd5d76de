import { inject } from 'vue'

/** What an enclosing page provides under this name. A component that cannot do without it fails as it is created. */
export function injectProvided<Value>(name: string): Value {
  const provided = inject<Value>(name)
  if (provided === undefined) throw new Error(`No enclosing page provides ${name}`)
  return provided
}
