import { useLifetime } from '@/base/timing/useLifetime'

const pageOf = (address: string) => new URL(address).hash.split('?')[0]

/**
 * Calls `open` when the user gives the tab another link to the page that it shows, or goes back to one. What the page
 * itself writes into its address sends no such event.
 */
export function useGivenLinks(open: () => void): void {
  const onGiven = ({ oldURL, newURL }: HashChangeEvent) => {
    if (pageOf(oldURL) === pageOf(newURL)) open()
  }
  window.addEventListener('hashchange', onGiven, { signal: useLifetime() })
}
