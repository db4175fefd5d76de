import { type Component, defineAsyncComponent, defineComponent, shallowRef, watch } from 'vue'
import { offerRetry } from './notices/offerRetry'

/**
 * A component whose code is fetched when it is first shown. When that fails the user can try again, for as long as the
 * component is meant to be on the screen: a dialog would otherwise never open again, however often it is asked for.
 */
export function fetchedComponent<Fetched extends Component>(load: () => Promise<{ default: Fetched }>): Fetched {
  const retry = shallowRef<() => void>()

  /** Stands in the component's place until that is there. */
  const loadingComponent = defineComponent(() => {
    // asked for anew, after it had failed and was given up
    retry.value?.()
    watch(retry, (again, _, onCleanup) => again && onCleanup(offerRetry(again)))
    return () => null
  })

  return defineAsyncComponent<Fetched>({
    loader: load,
    loadingComponent,
    delay: 0,
    onError(failure, again) {
      console.error('A part of the page could not be fetched:', failure)
      retry.value = () => {
        retry.value = undefined
        again()
      }
    },
  })
}
