import type { EngineBindings, EngineMemory } from '@platform/pdf-engine/EngineModule'
import { logOnPage } from './logOnPage'

/** The operations whose last argument is the document's password, which stays out of the log. */
const WITH_PASSWORD: readonly PropertyKey[] = ['openFromMemory', 'openLinearized', 'openFile']

export function toMiB(bytes: number): number {
  return bytes / 1024 / 1024
}

/** A view of the binding table that logs every call with the size of the module's memory before and after it. */
export function createWasmDebugProxy(bindings: EngineBindings, module: EngineMemory): EngineBindings {
  const trace = (moment: string, call: string) =>
    logOnPage(`${moment} ${call}, memory:`, `${toMiB(module.HEAPU8.byteLength)}M`)

  return new Proxy(bindings, {
    get(table, name) {
      const member: unknown = Reflect.get(table, name)
      if (typeof member !== 'function') return member
      return (...args: unknown[]) => {
        const shown = WITH_PASSWORD.includes(name) ? args.with(-1, '***') : args
        const call = `${String(name)}(${shown.join(',')})`
        trace('before', call)
        const result: unknown = member.apply(table, args)
        trace('after', call)
        return result
      }
    },
  })
}
