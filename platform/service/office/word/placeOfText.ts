import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import type { Element } from '@xmldom/xmldom'
import type { Diagram, ShapePlace } from '../../documents/Passage'
import type { Paragraph } from '../OfficeDocument'
import { attributeOf, childOf, descendantsOf } from '../xmlElements'

const EMU_PER_POINT = 12_700

const isDrawing = ({ localName }: Element) => localName === 'inline' || localName === 'anchor'

/** Diagrams by the first of their drawings. */
const diagrams = new WeakMap<Element, Diagram>()

function parentsOf(element: Element): Element[] {
  const parent = element.parentNode as Element | null
  return parent?.localName ? [parent, ...parentsOf(parent)] : []
}

const numbersOf = (element: Element | undefined, ...names: string[]) =>
  names.map((name) => Number(attributeOf(element, name) ?? 0) / EMU_PER_POINT)

/** The box that a transformation states, or the one that the shapes of a group count in. */
export function boxOf(transform: Element | undefined, [offset, extent] = ['off', 'ext']): Box {
  const [x, y] = numbersOf(childOf(transform, offset), 'x', 'y')
  const [width, height] = numbersOf(childOf(transform, extent), 'cx', 'cy')
  return [x, y, x + width, y + height]
}

/** The width and height that a page leaves to the drawing around an element. */
export const roomOf = (element: Element) => numbersOf(childOf(parentsOf(element).find(isDrawing), 'extent'), 'cx', 'cy')

const move = (box: Box, [x, y]: readonly number[]): Box => [box[0] + x, box[1] + y, box[2] + x, box[3] + y]

/** The box of a shape, from the corner of its drawing. */
function boxInDrawing(shape: Element, drawing: Element): Box {
  const groups = parentsOf(shape).filter(({ localName }) => /^(wgp|grpSp|wpc)$/.test(localName ?? ''))
  const [width, height] = numbersOf(childOf(drawing, 'extent'), 'cx', 'cy')
  if (groups.length === 0) return [0, 0, width, height]
  return groups.reduce(
    (box, group) => {
      const transform = childOf(group, 'grpSpPr', 'xfrm')
      const [outer, inner] = [boxOf(transform), boxOf(transform, ['chOff', 'chExt'])]
      const scales = [0, 1].map((axis) => (outer[axis + 2] - outer[axis]) / (inner[axis + 2] - inner[axis]))
      if (!scales.every((scale) => scale > 0 && scale < Infinity)) return box
      return box.map((edge, side) => outer[side % 2] + (edge - inner[side % 2]) * scales[side % 2]) as Box
    },
    boxOf(childOf(shape, 'spPr', 'xfrm')),
  )
}

/** What a floating drawing counts its place from, and how far it stands from there. */
function anchoringOf(drawing: Element) {
  const positions = ['positionH', 'positionV'].map((name) => childOf(drawing, name))
  const offsets = positions.map((position) => childOf(position, 'posOffset')?.textContent)
  return {
    from: positions.map((position) => attributeOf(position, 'relativeFrom')).join(),
    offset: offsets.every(Boolean) ? offsets.map((offset) => Number(offset) / EMU_PER_POINT) : undefined,
  }
}

/** Shapes that are tied to one paragraph in the same way: how they stand to each other is stated, not where on the page. */
function drawingsBeside(drawing: Element): Element[] {
  const { from, offset } = anchoringOf(drawing)
  const paragraphOf = (element: Element) => parentsOf(element).find(({ localName }) => localName === 'p')
  const paragraph = paragraphOf(drawing)
  if (!offset) return [drawing]
  return descendantsOf(paragraph, 'anchor').filter((other) => {
    const own = anchoringOf(other)
    return own.offset && own.from === from && paragraphOf(other) === paragraph && descendantsOf(other, 'wsp').length > 0
  })
}

/** Where a shape of a drawing stands, from the point that the drawing counts its own place from. */
const boxOfShape = (shape: Element, drawing: Element) =>
  move(boxInDrawing(shape, drawing), anchoringOf(drawing).offset ?? [0, 0])

/** Where a text box stands among the shapes that a file states together with it. */
export function placeOfText(text: Element): ShapePlace | undefined {
  const parents = parentsOf(text)
  const shape = parents.find(({ localName }) => localName === 'wsp')
  const drawing = parents.find(isDrawing)
  if (!shape || !drawing) return undefined
  const drawings = drawingsBeside(drawing)
  const diagram = diagrams.get(drawings[0]) ?? {
    shapes: drawings.flatMap((own) => descendantsOf(own, 'wsp').map((other) => boxOfShape(other, own))),
    isCentered: !anchoringOf(drawing).offset,
  }
  diagrams.set(drawings[0], diagram)
  return { diagram, box: boxOfShape(shape, drawing) }
}

/** Whether a text box keeps its place on the page, whatever paragraph it is tied to, and how far down the page that is. */
export function placeOnPage(text: Element): Pick<Paragraph, 'isFloating' | 'heights'> {
  const parents = parentsOf(text)
  const drawing = parents.find(isDrawing)
  if (!drawing) {
    const style = parents.map((element) => attributeOf(element, 'style')).find(Boolean) ?? ''
    return {
      isFloating: !/position:\s*absolute/.test(style) || /position-vertical-relative:\s*(page|margin)/.test(style),
    }
  }
  // a share of the page's height has a length beside it, for programs that don't know shares
  const positions = descendantsOf(drawing, 'positionV')
  const position = positions.find((each) => childOf(each, 'posOffset')) ?? positions[0]
  const from = attributeOf(position, 'relativeFrom') ?? ''
  const offset = childOf(position, 'posOffset')?.textContent
  const [top, [, height]] = [Number(offset) / EMU_PER_POINT, roomOf(text)]
  return {
    isFloating: /^(page|margin|\w+Margin)$/.test(from),
    heights: from === 'page' && offset ? [top, top + height] : undefined,
  }
}
