import { watch } from 'vue'

type On = <Name extends keyof HTMLElementEventMap>(name: Name, run: (event: HTMLElementEventMap[Name]) => void) => void

/** Keeps listeners on whichever element is there at the time. */
export function bindTo(find: () => HTMLElement | null | undefined, bind: (on: On, element: HTMLElement) => void): void {
  watch(
    find,
    (element, _, onCleanup) => {
      if (!element) return
      const binding = new AbortController()
      onCleanup(() => binding.abort())
      bind((name, run) => element.addEventListener(name, run, { signal: binding.signal, passive: true }), element)
    },
    { flush: 'post', immediate: true },
  )
}
