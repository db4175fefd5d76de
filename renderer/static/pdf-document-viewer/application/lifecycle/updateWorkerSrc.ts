import type { ViewerApplication } from '@viewer/core/viewerBundle'

export type WorkerOption = 'workerSrc' | 'TormelWorkerSrc'

/** A page can start workers only from its own origin, so a script from elsewhere is replaced by a local copy. */
export async function updateWorkerSrc({ AppOptions: options, lifetime }: ViewerApplication, key: WorkerOption) {
  const address = options.get(key)
  if (!address) return
  if (location.origin !== 'null' && new URL(address, location.href).origin === location.origin) return

  const response = await fetch(address)
  if (!response.ok) return
  const script = new Blob([await response.arrayBuffer()], { type: 'text/javascript' })
  if (lifetime.aborted) return
  const localAddress = URL.createObjectURL(script)
  lifetime.addEventListener('abort', () => URL.revokeObjectURL(localAddress))
  options.set(key, localAddress)
}
