import { createSvgElement } from '../viewerUtils'

/** An SVG element that shows the sprite's symbol of this name, as large as the text around it. */
export function createSpriteIcon(name: string): SVGSVGElement {
  const icon = createSvgElement('svg', 'svg-icon')
  icon.setAttribute('aria-hidden', 'true')
  const use = createSvgElement('use')
  use.setAttribute('href', `#icon-${name}`)
  icon.append(use)
  return icon
}
