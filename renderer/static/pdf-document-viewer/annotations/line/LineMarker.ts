/*
 * Builds the SVG markers for line ends from a table of shapes. `create` finds a definition by
 * name, lays the overrides over it and splits the result between the marker element and the path
 * inside it. The caller has to put the marker into an SVG and refer to it by its id.
 */
import { createSvgElement, setAttributes } from '@viewer/core/viewerUtils'

export interface LineMarkerDefinition {
  id: string
  viewBox: string
  refX: string
  refY: string
  orient: string
  markerWidth: string
  markerHeight: string
  /** The attributes of the filled path, in the units of the view box. */
  shape: { d: string; transform?: string }
}

/**
 * The reference point (6.7, 5) lies on the line's end. A tip at x = 10 reaches 3.3 units past it,
 * which is 1.98 stroke widths, as 10 units are scaled to 6. `auto-start-reverse` turns the marker
 * round at the start, so one shape serves both ends.
 */
function define(id: string, shape: LineMarkerDefinition['shape'], viewBox = '0 0 10 10'): LineMarkerDefinition {
  return {
    id,
    viewBox,
    refX: '6.7',
    refY: '5',
    orient: 'auto-start-reverse',
    markerWidth: '6',
    markerHeight: '6',
    shape,
  }
}

const BAR = 'M0 0H3V10H0Z'

/** The line endings of PDF. */
export const LINE_MARKER_DEFINITIONS: readonly LineMarkerDefinition[] = [
  define('ClosedArrow', { d: 'M0 0L10 5L0 10Z' }),
  define('OpenArrow', { d: 'M7.9282 4L1 0L0 1.73205L5.66026 5L0 8.26795L1 10L7.9282 6L9.5 5Z' }, '0 0 9.5 10'),
  define('ROpenArrow', { d: 'M1.5718 4L8.5 0L9.5 1.73205L3.83974 5L9.5 8.26795L8.5 10L1.5718 6L0 5Z' }, '0 0 9.5 10'),
  define('RClosedArrow', { d: 'M10 0L0 5L10 10Z' }),
  define('Circle', { d: 'M0 5A5 5 0 0 1 10 5A5 5 0 0 1 0 5Z' }),
  define('Square', { d: 'M0 0H10V10H0Z' }),
  define('Diamond', { d: 'M0 5L5 0L10 5L5 10Z' }),
  define('Butt', { d: BAR }),
  define('Slash', { d: BAR, transform: 'translate(4.13379 0.0358887) rotate(30)' }),
]

export const LineMarker = {
  /** The marker element of one line ending, with the id "name-owner"; nothing for "None" and unknown names. */
  create(
    name: string | undefined,
    fill: string | null,
    ownerId: string,
    overrides: Partial<LineMarkerDefinition> = {},
  ): SVGMarkerElement | undefined {
    const definition = LINE_MARKER_DEFINITIONS.find(({ id }) => id === name)
    if (!definition) return undefined
    // `shape` is an object for the inner path, so it must not end up among the marker's
    // attributes.
    const { shape, ...attributes } = { ...definition, ...overrides }
    const marker = createSvgElement('marker')
    // The id comes after the spread and so wins over the definition's bare name and over an id in
    // `overrides`. A null or empty fill adds no attribute.
    setAttributes(marker, { ...attributes, id: `${name}-${ownerId}`, ...(fill && { fill }) })
    setAttributes(marker.appendChild(createSvgElement('path')), shape)
    return marker
  },
}
