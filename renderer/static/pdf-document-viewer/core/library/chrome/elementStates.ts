export function setHidden(element: Element, hidden: boolean) {
  element.classList.toggle('hidden', hidden)
}

export function isHidden(element: Element) {
  return element.classList.contains('hidden')
}

/** Marks the button of a group that stands for the current choice. */
export function setChosen(button: Element, chosen: boolean) {
  button.classList.toggle('toggled', chosen)
  button.setAttribute('aria-pressed', String(chosen))
}

/** Marks the button that opens a panel. */
export function setExpanded(button: Element, expanded: boolean) {
  button.classList.toggle('toggled', expanded)
  button.setAttribute('aria-expanded', String(expanded))
}
