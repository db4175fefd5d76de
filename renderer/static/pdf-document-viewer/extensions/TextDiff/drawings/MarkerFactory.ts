import { LineMarker, type LineMarkerDefinition } from '@viewer/annotations/line/LineMarker'
import { createSvgRoot } from '@viewer/core/viewerUtils'

/** One for all viewers of the window. */
let container: SVGSVGElement | undefined

function getContainer(): SVGSVGElement {
  if (container?.isConnected) return container
  container = createSvgRoot()
  container.id = `__svg__markers__${Date.now()}`
  container.style.cssText = 'position: absolute; width: 0; height: 0'
  document.body.prepend(container)
  return container
}

export const MarkerFactory = {
  /** Adds the marker "name-idSuffix" to the window. Gives nothing when it is there already, or the name is unknown. */
  create(name: string, fill: string, idSuffix: string, overrides?: Partial<LineMarkerDefinition>) {
    if (document.getElementById(`${name}-${idSuffix}`)) return undefined
    const marker = LineMarker.create(name, fill, idSuffix, overrides)
    return marker && getContainer().appendChild(marker)
  },
}
