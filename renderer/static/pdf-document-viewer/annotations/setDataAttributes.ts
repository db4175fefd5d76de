import type { DatasetEntry } from '@viewer/core/annotationRecords'
import { ViewerEventName } from '@viewer/core/viewerUtils'

/** Takes a key in either spelling: "customType" or "custom-type". */
function toAttributeName(key: string): string {
  return `data-${key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`
}

export function setDataAttributes(element: Element, entries: readonly DatasetEntry[] = []): void {
  for (const [key, value] of entries) element.setAttribute(toAttributeName(key), String(value ?? ''))
}

export function removeDataAttributes(element: Element, entries: readonly DatasetEntry[]): void {
  for (const [key] of entries) element.removeAttribute(toAttributeName(key))
}

/** A press on this element, or inside it, starts no drawing. */
export function disableDrawingOn<E extends Element>(element: E): E {
  setDataAttributes(element, [[ViewerEventName.DISABLE_DRAWING, true]])
  return element
}
