import { type GlobalAppOptions, OptionKind } from '@viewer/core/GlobalAppOptions'
import { AnnotationMode } from '@viewer/core/library/pdfLibrary'
import { ViewOnLoad } from '@viewer/core/ViewerApplication/chooseInitialView'
import { PREFERENCES_KEY } from '@viewer/core/viewerUtils'

/** Where the application differs from the defaults of the viewer's core. */
export function applyStartOptions(options: GlobalAppOptions): void {
  if (!options.get('disableRange')) options.set('disableAutoFetch', true)
  options.userOptions.viewOnLoad ??= ViewOnLoad.INITIAL
  options.userOptions.annotationMode ??= AnnotationMode.ENABLE
}

/** The preferences that the caller has given a value. */
export function getOwnPreferences(options: GlobalAppOptions): Record<string, unknown> {
  const names = Object.keys(options.getAll(OptionKind.PREFERENCE))
  const entries = names.map((name) => [name, options.userOptions[name]])
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined))
}

/** Replaces what another viewer has stored, which the core would otherwise take over when it starts. */
export function savePreferenceOptions(options: GlobalAppOptions): void {
  try {
    localStorage.setItem(PREFERENCES_KEY, JSON.stringify(getOwnPreferences(options)))
  } catch {
    // Storage may be full or forbidden. The caller's own values count without it too.
  }
}

/** The zoom alone: the PDF library reads an empty position as 0, which is the bottom of the page. */
export function getInitialHash(scale: string | number): string {
  return new URLSearchParams({ zoom: String(scale) }).toString()
}
