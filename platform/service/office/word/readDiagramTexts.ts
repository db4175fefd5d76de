import { boxAround } from '@platform/pdf-engine/layout/boxes'
import type { Element } from '@xmldom/xmldom'
import { map } from 'lodash-es'
import type { Diagram } from '../../documents/Passage'
import type { Paragraph } from '../OfficeDocument'
import type { OfficePackage } from '../OfficePackage'
import { attributeOf, childOf, childrenOf, descendantsOf } from '../xmlElements'
import { boxOf, roomOf } from './placeOfText'

/** The texts of a diagram that Word lays out by itself. It stores what it has drawn in a part of its own. */
export function readDiagramTexts(parts: OfficePackage, path: string, references: Element): Paragraph[] {
  const data = parts.relationships(path).get(attributeOf(references, 'dm') ?? '')
  const [drawnId = ''] = data
    ? descendantsOf(parts.xml(data.target), 'dataModelExt').map((own) => attributeOf(own, 'relId'))
    : []
  const drawn = parts.relationships(path).get(drawnId)
  if (!drawn) return []
  const shapes = descendantsOf(parts.xml(drawn.target), 'sp').map((shape) => ({
    outline: boxOf(childOf(shape, 'spPr', 'xfrm')),
    box: boxOf(childOf(shape, 'txXfrm')),
    paragraphs: childrenOf(childOf(shape, 'txBody'), 'p').map((paragraph) =>
      descendantsOf(paragraph, 't')
        .map(({ textContent }) => textContent)
        .join(''),
    ),
  }))
  const outlines = map(shapes, 'outline')
  const [, , right, bottom] = boxAround(outlines.map((box) => ({ box })))
  const [width, height] = roomOf(references)
  const diagram: Diagram = { shapes: outlines }
  if (width > 0 && height > 0) diagram.stretch = [width / right, height / bottom]
  return shapes.flatMap(({ box, paragraphs }) =>
    paragraphs
      .filter((text) => text.trim())
      .map((text) => ({ kind: 'paragraph', runs: [{ text, format: {} }], role: 'box', place: { diagram, box } })),
  )
}
