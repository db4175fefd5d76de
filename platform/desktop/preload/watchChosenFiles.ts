/**
 * Gives Electron's `getPathForFile`. That answers at once, while Chromium tells a path only when asked from outside:
 * so the paths are fetched when files are chosen or dropped. A file whose path is not known has the empty one.
 */
export function watchChosenFiles(askPath: (file: File) => Promise<unknown>): (file: File) => string {
  const paths = new WeakMap<File, string>()

  async function learn(file: File) {
    const path = await askPath(file).catch(() => undefined)
    if (typeof path === 'string') paths.set(file, path)
  }

  // The page hears of the user's choice only when the paths are there.
  function holdBack(event: Event) {
    const input = event.target
    if (!(input instanceof HTMLInputElement && input.files?.length && event.isTrusted)) return
    event.stopImmediatePropagation()
    void Promise.all([...input.files].map(learn)).then(() =>
      input.dispatchEvent(new Event('change', { bubbles: true })),
    )
  }

  window.addEventListener('change', holdBack, { capture: true })
  // A drop cannot be repeated: its paths arrive a few milliseconds after it.
  window.addEventListener('drop', (event) => [...(event.dataTransfer?.files ?? [])].map(learn), { capture: true })

  return (file) => paths.get(file) ?? ''
}
