import { watch } from 'vue'

type On = <Name extends keyof HTMLElementEventMap>(name: Name, run: (event: HTMLElementEventMap[Name]) => void) => void

/**
 * Keeps listeners on whichever element is there at the time. A scroll inside it, such as that of a wide table, counts as
 * its own.
 */
export function bindTo(find: () => HTMLElement | null | undefined, bind: (on: On, element: HTMLElement) => void): void {
  watch(
    find,
    (element, _, onCleanup) => {
      if (!element) return
      const binding = new AbortController()
      onCleanup(() => binding.abort())
      const { signal } = binding
      bind(
        (name, run) => element.addEventListener(name, run, { signal, passive: true, capture: name === 'scroll' }),
        element,
      )
    },
    { flush: 'post', immediate: true },
  )
}
