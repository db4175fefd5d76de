/** Adds shapes to `parent` or removes the last ones until `shapes` holds `count`; those that exist are kept. */
export function matchShapeCount<Shape extends SVGElement>(
  parent: SVGElement,
  shapes: Shape[],
  count: number,
  create: () => Shape,
): void {
  for (const shape of shapes.splice(count)) shape.remove()
  while (shapes.length < count) shapes.push(parent.appendChild(create()))
}
