import { type Component, type ComponentPublicInstance, camelize, h, mergeProps, render, toHandlerKey, unref } from 'vue'

type ComponentClass = Component & (new () => { $props: object })
type Writable<T> = { -readonly [Key in keyof T]: T[Key] }

export interface ComponentHandle<Props = object> {
  /** Writes several props with one update of the view. */
  setProps(props: Partial<Props>): void
  /**
   * Subscribes to an event that the component declares. `detail` is the first value that it emitted. Returns the
   * function that ends the subscription.
   */
  on<Detail = unknown>(event: string, handler: (event: { detail: Detail }) => void): () => void
  destroy(): void
}

/** The component's props as properties whose write updates the view at once, and whatever it exposes. */
export type MountedComponent<C extends ComponentClass> = ComponentHandle<InstanceType<C>['$props']> &
  Writable<InstanceType<C>['$props']> &
  Writable<Omit<InstanceType<C>, keyof ComponentPublicInstance>>

export interface MountOptions<C extends ComponentClass> {
  target: Element
  props?: InstanceType<C>['$props']
}

/**
 * Mounts a component after what `target` already holds. Vue's own ways do not serve: an app empties
 * its target, and a second `render` into one element replaces the first.
 */
export function mountComponent<C extends ComponentClass>(component: C, options: MountOptions<C>): MountedComponent<C>
export function mountComponent(component: Component, { target, props }: MountOptions<ComponentClass>): ComponentHandle {
  const values: Record<string, unknown> = { ...props }
  const events = new EventTarget()
  // All from the start: for a listener that came later, Vue would draw the component anew.
  const relays = Object.fromEntries(
    getEventNames(component).map((name) => [
      toHandlerKey(camelize(name)),
      (detail: unknown) => events.dispatchEvent(new CustomEvent(name, { detail })),
    ]),
  )
  const holder = document.createElement('div')
  let destroyed = false

  // Merged, as the values may hold listeners of their own.
  const createNode = () => h(component, mergeProps(values, relays))
  const update = () => {
    if (!destroyed) render(createNode(), holder)
  }

  const firstNode = createNode()
  render(firstNode, holder)
  target.append(...holder.childNodes)

  const handle: ComponentHandle = {
    setProps(changed) {
      Object.assign(values, changed)
      update()
    },
    on<Detail>(name: string, handler: (event: { detail: Detail }) => void) {
      const listener = (event: Event) => handler(event as CustomEvent<Detail>)
      events.addEventListener(name, listener)
      return () => events.removeEventListener(name, listener)
    },
    destroy() {
      destroyed = true
      render(null, holder)
    },
  }

  return new Proxy(handle, {
    get(_, name) {
      if (typeof name === 'symbol' || name in handle) return Reflect.get(handle, name)
      const { exposed, props: withDefaults } = firstNode.component ?? {}
      return exposed && name in exposed ? unref(exposed[name]) : (values[name] ?? withDefaults?.[name])
    },
    set(_, name, value) {
      Reflect.set(values, name, value)
      update()
      return true
    },
  })
}

function getEventNames(component: Component): string[] {
  const emits = 'emits' in component ? component.emits : undefined
  return Array.isArray(emits) ? emits : Object.keys(emits ?? {})
}
