/** An object that the customer's desktop workbench binds into the page. Which methods it has is the host's affair. */
type BoundObject = Record<string, (<Result>(...parameters: unknown[]) => Promise<Result>) | undefined>

type ObjectName = 'Application' | 'Browser' | 'OrvikHelper'

declare global {
  interface Window extends Partial<Record<ObjectName, BoundObject>> {
    CefSharp?: {
      BindObjectAsync(name: string): Promise<unknown>
      RemoveObjectFromCache(name: string): unknown
    }
  }
}

/** Whether the page runs inside the desktop workbench. */
export function isCefSharp(): boolean {
  return Boolean(window.CefSharp)
}

/** The bound object of that name, or nothing when this host has none. */
export async function initBind(name: ObjectName): Promise<BoundObject | undefined> {
  if (!window[name]) {
    // After a reload the host still believes the object to be bound.
    await window.CefSharp?.RemoveObjectFromCache(name)
    await window.CefSharp?.BindObjectAsync(name)
  }
  return window[name]
}

export async function callObject<Result>(name: ObjectName, method: string, ...parameters: unknown[]): Promise<Result> {
  const bound = await initBind(name)
  if (!bound?.[method]) throw new Error(`The workbench does not offer ${name}.${method}`)
  return bound[method]<Result>(...parameters)
}

/** Calls a method of the host's main object. */
export function callHost<Result = unknown>(method: string, ...parameters: unknown[]): Promise<Result> {
  return callObject<Result>('Application', method, ...parameters)
}
