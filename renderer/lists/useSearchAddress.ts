import { useRouter } from 'vue-router'
import { useLifetime } from '@/base/timing/useLifetime'
import { type SearchParams, updateSearchParams } from './searchQuery'

/**
 * Gives the function that writes a list's search into the address. Once the user has left it writes nothing and answers
 * false: an action that ends later must not write into another page's address.
 */
export function useSearchAddress() {
  const router = useRouter()
  const lifetime = useLifetime()
  return (searchParams: SearchParams): boolean => {
    if (lifetime.aborted) return false
    updateSearchParams(searchParams, router)
    return true
  }
}
