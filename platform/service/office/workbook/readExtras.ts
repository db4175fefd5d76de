import type { Element } from '@xmldom/xmldom'
import { uniqBy } from 'lodash-es'
import { plainRun, runsText } from '../OfficeDocument'
import type { OfficePackage } from '../OfficePackage'
import { readObject } from '../readObject'
import { attributeOf, childOf, childrenOf, descendantsOf, relationshipIdsOf } from '../xmlElements'
import type { SheetExtra } from './Sheet'

/** What the codes of a header or footer stand for. The other codes set the font. */
const HEADER_CODES = new Map([
  ['&', '&'],
  ['L', ' '],
  ['C', ' '],
  ['R', ' '],
  ['P', '[页码]'],
  ['N', '[总页数]'],
  ['D', '[日期]'],
  ['T', '[时间]'],
  ['A', '[标签名]'],
  ['F', '[文件]'],
  ['Z', '[路径]'],
  ['G', '[图片]'],
])
const HEADER_CODE = /&("[^"]*"|K[\dA-Fa-f]{2}[\dA-Fa-f+-]{4}|\d+|[A-Z&])/g

function labelled(label: string, text: string, address?: string): SheetExtra[] {
  return text.trim() ? [{ runs: [plainRun(`${label}：${text.trim()}`)], address }] : []
}

/** The text inside an element, without the pronunciation that Japanese text carries along. */
function textWithin(element: Element | undefined): string {
  const texts = descendantsOf(element, 't').filter(({ parentNode }) => parentNode?.localName !== 'rPh')
  return texts.map(({ textContent }) => textContent).join('')
}

function readNotes(parts: OfficePackage, path: string): SheetExtra[] {
  const threads = childrenOf(parts.relatedXml(path, 'threadedComment'), 'threadedComment')
  const threaded = new Set(threads.map((each) => attributeOf(each, 'ref')))
  // a thread is repeated as a note, for older programs
  const notes = descendantsOf(parts.relatedXml(path, 'comments'), 'comment').filter(
    (note) => !threaded.has(attributeOf(note, 'ref')),
  )
  return [...notes, ...threads].flatMap((note) => {
    const text = childOf(note, 'text')
    return labelled('批注', textWithin(text) || (text?.textContent ?? ''), attributeOf(note, 'ref'))
  })
}

/** The text boxes, pictures and charts in a drawing, however they are grouped. */
function readDrawing(parts: OfficePackage, path: string, element: Element): SheetExtra[] {
  const within = (parent: Element) => childrenOf(parent).flatMap((child) => readDrawing(parts, path, child))
  const { localName } = element
  if (localName === 'txBody') return labelled('文本框', childrenOf(element, 'p').map(textWithin).join('\n'))
  if (localName === 'AlternateContent')
    return (
      childrenOf(element)
        .map(within)
        .find(({ length }) => length > 0) ?? []
    )
  if (localName?.startsWith('hlink')) return []
  const ids = relationshipIdsOf(element).filter(Boolean)
  const object = ids.map((id) => readObject(parts, parts.relationship(path, id))).find(Boolean)
  return object ? [{ runs: [object] }] : within(element)
}

/** Embedded objects and controls, the state of check boxes, and the pictures of headers and backgrounds. */
function readAttached(parts: OfficePackage, path: string): SheetExtra[] {
  const owners = [path, ...parts.related(path, 'vmlDrawing')]
  const relationships = owners.flatMap((owner) => [...parts.relationships(owner).values()])
  const objects = relationships.flatMap((relationship) => readObject(parts, relationship) ?? [])
  const boxes = parts
    .related(path, 'ctrlProp')
    .map((control) => parts.xml(control))
    .filter((control) => ['CheckBox', 'Radio'].includes(attributeOf(control, 'objectType') ?? ''))
  return [
    ...objects.map((object) => ({ runs: [object] })),
    ...boxes.flatMap((box) => labelled('选项', attributeOf(box, 'checked') === 'Checked' ? '☒' : '☐')),
  ]
}

function readMargins(sheet: Element): SheetExtra[] {
  const margins = childrenOf(childOf(sheet, 'headerFooter')).flatMap(({ localName, textContent }) => {
    const text = (textContent ?? '').replace(HEADER_CODE, (_, code) => HEADER_CODES.get(code) ?? '')
    return labelled(localName?.endsWith('Header') ? '页眉' : '页脚', text)
  })
  return uniqBy(margins, ({ runs }) => runsText(runs))
}

/** What a sheet holds beside its cells. `sheet` is the root of the part at `path`. */
export function readExtras(parts: OfficePackage, path: string, sheet: Element): SheetExtra[] {
  return [
    ...readNotes(parts, path),
    ...parts.related(path, 'drawing').flatMap((drawing) => readDrawing(parts, drawing, parts.xml(drawing))),
    ...readAttached(parts, path),
    ...readMargins(sheet),
  ]
}
