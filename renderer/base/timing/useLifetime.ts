import { onScopeDispose } from 'vue'

/** A signal that is aborted when the component goes. Work that ends later asks it before it changes anything. */
export function useLifetime(): AbortSignal {
  const lifetime = new AbortController()
  onScopeDispose(() => lifetime.abort())
  return lifetime.signal
}
