const SVG_NAMESPACE = 'http://www.w3.org/2000/svg'

/** An SVG element that shows the sprite's symbol of this name, as large as the text around it. */
export function createSpriteIcon(name: string): SVGSVGElement {
  const icon = document.createElementNS(SVG_NAMESPACE, 'svg')
  icon.classList.add('svg-icon')
  icon.setAttribute('aria-hidden', 'true')
  const use = document.createElementNS(SVG_NAMESPACE, 'use')
  use.setAttribute('href', `#icon-${name}`)
  icon.append(use)
  return icon
}
