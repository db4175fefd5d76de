import type { DiffId } from '@/session/protocol/DiffRecord'

/** Stands on changed text, placeholders and elements that are marked whole. */
export const MARK_ATTRIBUTE = 'data-diff-id'
/** Stands on the element around changed text. */
export const BLOCK_ATTRIBUTE = 'data-diff-block'
/** Stands on one element per difference: where its line ends and what is scrolled to. */
export const ANCHOR_ATTRIBUTE = 'data-diff-line-anchor'

/** These attributes list the ids of differences, separated by blanks. */
export function tokensOf(element: Element, attribute: string): string[] {
  return element.getAttribute(attribute)?.match(/\S+/g) ?? []
}

export function appendTokenAttribute(element: Element, attribute: string, id: DiffId): void {
  const tokens = tokensOf(element, attribute)
  if (!tokens.includes(String(id))) element.setAttribute(attribute, [...tokens, id].join(' '))
}

export function getElementsByTokenAttribute(container: ParentNode, attribute: string, id: DiffId): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(`[${attribute}~="${CSS.escape(String(id))}"]`)]
}

/** The elements of each id, found in one pass over the document. */
export function indexByToken(container: ParentNode, attribute: string): Map<string, HTMLElement[]> {
  const index = new Map<string, HTMLElement[]>()
  for (const element of container.querySelectorAll<HTMLElement>(`[${attribute}]`)) {
    for (const token of tokensOf(element, attribute)) {
      const elements = index.get(token)
      if (elements) elements.push(element)
      else index.set(token, [element])
    }
  }
  return index
}
