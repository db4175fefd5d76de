import { onBeforeRouteLeave, useRouter } from 'vue-router'
import { useLifetime } from '@/base/timing/useLifetime'
import { type SearchParams, updateSearchParams } from './searchQuery'

/**
 * Gives the function that loads a list with its search in the address. Once the user has left it does nothing and
 * answers false: an action that ends later must not write into another page's address.
 */
export function useSearchAddress(readSearch: () => SearchParams) {
  const router = useRouter()
  const lifetime = useLifetime()
  /** The user has chosen another screen, whose code may still be loading. Writing the address would call that off. */
  let isLeaving = false
  onBeforeRouteLeave(() => {
    isLeaving = true
  })
  return async <T>(load: () => Promise<T>): Promise<T | false> => {
    if (lifetime.aborted) return false
    isLeaving = false
    const isWritten = updateSearchParams(readSearch(), router)
    const outcome = await load()
    await isWritten
    // a load that failed has gone back to an earlier search
    if (!lifetime.aborted && !isLeaving) updateSearchParams(readSearch(), router)
    return outcome
  }
}
