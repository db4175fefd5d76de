/** The annotation layer that holds the target of an event. */
export function getLayerOfTarget(target?: EventTarget | null, layerClass = 'annotationLayer'): Element | null {
  return target instanceof Element ? target.closest(`.${layerClass}`) : null
}

/** Null for a target outside the annotation layers of the pages. */
export function getPageNumberOfTarget(target?: EventTarget | null, layerClass?: string): number | null {
  const pageNumber = getLayerOfTarget(target, layerClass)?.closest<HTMLElement>('.page')?.dataset.pageNumber
  return pageNumber ? Number(pageNumber) : null
}

/** Whether the target lies in an element that carries a marker attribute such as "disable-drawing". */
export function isTargetMarked(target: EventTarget | null, marker: string): boolean {
  return target instanceof Element && target.closest(`[data-${marker}="true"]`) !== null
}
