/** Writes `{ top: 0, width: '100%' }` as "top:0;width:100%". */
export function setAttributeWithObject(element: Element, name: string, values: Record<string, string | number>): void {
  const pairs = Object.entries(values).map(([key, value]) => `${key}:${value}`)
  element.setAttribute(name, pairs.join(';'))
}
