/** Tells the style sheet which box of the page, in CSS pixels, a control bar or a tag list belongs to. */
export function setBoxProperties({ style }: HTMLElement, top: number, left: number, width: number, height: number) {
  style.setProperty('--top', `${top}px`)
  style.setProperty('--left', `${left}px`)
  style.setProperty('--width', `${width}px`)
  style.setProperty('--height', `${height}px`)
}
