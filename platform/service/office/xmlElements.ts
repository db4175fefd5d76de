// Elements and attributes are found by their local names: the strict and the transitional form of a file differ
// in their namespaces, and a file may give those any prefix.
import type { Element, Node } from '@xmldom/xmldom'

/** In points. */
const UNITS = new Map([
  ['pt', 1],
  ['pc', 12],
  ['pi', 12],
  ['in', 72],
  ['cm', 72 / 2.54],
  ['mm', 72 / 25.4],
])
const TWIP = 1 / 20

const isElement = (node: Node): node is Element => node.nodeType === node.ELEMENT_NODE

/** All child elements, or those of one name. */
export function childrenOf(parent: Element | undefined, name?: string): Element[] {
  const children: Element[] = []
  for (let node = parent?.firstChild; node; node = node.nextSibling) {
    if (isElement(node) && (name === undefined || node.localName === name)) children.push(node)
  }
  return children
}

/** The first child of the first name, its first child of the second name, and so on. */
export function childOf(parent: Element | undefined, ...path: string[]): Element | undefined {
  return path.reduce((element, name) => childrenOf(element, name).at(0), parent)
}

export function descendantsOf(parent: Element | undefined, name: string): Element[] {
  return [...(parent?.getElementsByTagNameNS('*', name) ?? [])]
}

export function attributeOf(element: Element | undefined, name: string): string | undefined {
  for (const attribute of element?.attributes ?? []) if (attribute.localName === name) return attribute.value
}

/** A length in points. It is written in twentieths of one, or as the strict form has it, with its unit. */
export function pointsOf(element: Element | undefined, name: string): number {
  const [, number, unit = ''] = /^(-?[\d.]+)([a-z]*)$/.exec(attributeOf(element, name) ?? '') ?? []
  return Number(number) * (UNITS.get(unit) ?? TWIP)
}

/** The `val` of the child at the end of the path. */
export const valueAt = (parent: Element | undefined, ...path: string[]) => attributeOf(childOf(parent, ...path), 'val')

export function numberAt(parent: Element | undefined, ...path: string[]): number | undefined {
  const number = Number.parseInt(valueAt(parent, ...path) ?? '', 10)
  return Number.isNaN(number) ? undefined : number
}

/** A switch is on by being there, unless its value says otherwise. Nothing where it is not there. */
export function switchAt(parent: Element | undefined, name: string): boolean | undefined {
  const element = childOf(parent, name)
  return element && !['0', 'false', 'off', 'none'].includes(attributeOf(element, 'val') ?? '')
}

/** The ids by which an element names other parts of its file. */
export function relationshipIdsOf(element: Element): string[] {
  return [...element.attributes]
    .filter(({ namespaceURI }) => namespaceURI?.endsWith('/relationships'))
    .map(({ value }) => value)
}
