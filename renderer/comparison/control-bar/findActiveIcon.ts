/** The highlighted icon. It is in the page wherever the strip is scrolled to, which the others are not. */
export function findActiveIcon(strip: Element | null | undefined): HTMLElement | undefined {
  return strip?.querySelector<HTMLElement>('.diff-control-item.active') ?? undefined
}
