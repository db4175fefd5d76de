import type { Element } from '@xmldom/xmldom'
import type { PageCounting } from '../../documents/WordSection'
import type { Block, OfficeDocument } from '../OfficeDocument'
import { type OfficePackage, readPackage } from '../OfficePackage'
import { attributeOf, childOf, childrenOf, descendantsOf, numberAt, valueAt } from '../xmlElements'
import { formatNumber } from './formatNumber'
import { ListCounter } from './ListCounter'
import { layOutTabs } from './layOutTabs'
import { listTexts, readMargins } from './readMargins'
import { WordStyles } from './WordStyles'
import { type WordContext, WordWalk } from './WordWalk'

/** The footnotes or the endnotes of a document, numbered as the text refers to them. */
class Notes {
  /** The sign of each, by its id. */
  readonly #signs = new Map<string | undefined, string>()
  #counted = 0

  /** `settings` are the elements that may say how they are numbered, the nearest first. */
  constructor(
    private readonly kind: 'footnote' | 'endnote',
    private readonly settings: (Element | undefined)[],
  ) {}

  refer(reference: Element): string {
    const hasOwnSign = ['1', 'true', 'on'].includes(attributeOf(reference, 'customMarkFollows') ?? '')
    const sign = hasOwnSign ? '' : this.#nextNumber()
    this.#signs.set(attributeOf(reference, 'id'), sign)
    return sign
  }

  read(context: WordContext, mainPath: string): Block[] {
    if (this.#signs.size === 0) return []
    const [path = ''] = context.parts.related(mainPath, `${this.kind}s`)
    const notes = new Map(childrenOf(context.parts.xml(path)).map((note) => [attributeOf(note, 'id'), note]))
    return [...this.#signs].flatMap(([id, sign]) => new WordWalk(context, path, sign).read(notes.get(id)))
  }

  #nextNumber(): string {
    const own = this.settings.map((element) => childOf(element, `${this.kind}Pr`))
    const format = own.map((element) => valueAt(element, 'numFmt')).find(Boolean)
    const start = own.map((element) => numberAt(element, 'numStart')).find(Boolean) ?? 1
    return formatNumber(start + this.#counted++, format ?? (this.kind === 'endnote' ? 'lowerRoman' : 'decimal'))
  }
}

function countingOf(section: Element): PageCounting {
  const from = attributeOf(childOf(section, 'pgNumType'), 'start')
  const type = valueAt(section, 'type')
  return {
    from: from === undefined ? undefined : Number(from),
    startsOn: type === 'oddPage' ? 'odd' : type === 'evenPage' ? 'even' : undefined,
    lineStep: Number(attributeOf(childOf(section, 'lnNumType'), 'countBy')) || undefined,
  }
}

function readDocument(parts: OfficePackage): OfficeDocument {
  const { path, root } = parts.mainPart('document')
  const sections = descendantsOf(root, 'sectPr').filter(({ parentNode }) => parentNode?.localName !== 'sectPrChange')
  const noteSettings = [sections.at(-1), parts.relatedXml(path, 'settings')]
  const [footnotes, endnotes] = [new Notes('footnote', noteSettings), new Notes('endnote', noteSettings)]
  const context: WordContext = {
    parts,
    styles: new WordStyles(parts.relatedXml(path, 'styles')),
    hasBackground: childOf(root, 'background') !== undefined,
    lists: new ListCounter(parts.relatedXml(path, 'numbering')),
    listsPath: parts.related(path, 'numbering')[0],
    referToNote: (reference) => (reference.localName === 'footnoteReference' ? footnotes : endnotes).refer(reference),
  }

  const walk = new WordWalk(context, path)
  const blocks = walk.read(childOf(root, 'body'))
  let start = 0
  const texts = sections.map((section) => {
    const end = walk.sectionEnds.get(section) ?? blocks.length
    const text = layOutTabs(blocks.slice(start, end))
    start = end
    return text
  })
  // not every program says how the last pages look
  const rest = layOutTabs(blocks.slice(start))
  const notes = [...footnotes.read(context, path), ...endnotes.read(context, path)]
  const headers = readMargins(context, path, sections, 'headerReference')
  const footers = readMargins(context, path, sections, 'footerReference')
  return {
    headers: listTexts(headers),
    body: [...texts.flat(), ...rest, ...notes],
    footers: listTexts(footers),
    sections: texts.map(({ length }, index) => ({
      length,
      counting: countingOf(sections[index]),
      page_header: headers[index],
      page_footer: footers[index],
    })),
  }
}

/** A Word document with its notes after its text. Throws, with a message for the user, where it cannot be read whole. */
export const readWord = (bytes: Uint8Array, name: string) => readPackage(bytes, name, readDocument)
