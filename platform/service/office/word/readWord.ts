import type { Element } from '@xmldom/xmldom'
import { compact, differenceWith, isEqual, memoize, uniqWith } from 'lodash-es'
import { keyOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import type { Block, OfficeDocument } from '../OfficeDocument'
import { type OfficePackage, readPackage } from '../OfficePackage'
import { toTextRun } from '../toTextRun'
import {
  attributeOf,
  childOf,
  childrenOf,
  descendantsOf,
  numberAt,
  relationshipIdsOf,
  switchAt,
  valueAt,
} from '../xmlElements'
import { formatNumber } from './formatNumber'
import { ListCounter } from './ListCounter'
import { layOutTabs } from './layOutTabs'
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

/**
 * The headers or the footers that pages show, section by section. A section has those of the one before, unless it names
 * others; what only goes on is not given again.
 */
function readMargins(context: WordContext, mainPath: string, sections: Element[], referenceName: string): Block[] {
  const read = memoize((path: string) => new WordWalk(context, path).read(context.parts.xml(path)))
  const isEvenShown = switchAt(context.parts.relatedXml(mainPath, 'settings'), 'evenAndOddHeaders')
  const inForce = new Map<string | undefined, Block[]>()
  let before: Block[][] = []
  return sections.flatMap((section) => {
    for (const reference of childrenOf(section, referenceName)) {
      const [id] = relationshipIdsOf(reference)
      inForce.set(attributeOf(reference, 'type'), read(context.parts.relationship(mainPath, id).target))
    }
    const kinds = [switchAt(section, 'titlePg') && 'first', 'default', isEvenShown && 'even']
    const shown = uniqWith(
      compact(kinds).map((kind) => inForce.get(kind) ?? []),
      isSameContent,
    )
    const added = differenceWith(shown, before, isSameContent)
    before = shown
    return added.flat()
  })
}

const isSameContent = (a: Block[], b: Block[]) => isEqual(comparedContent(a), comparedContent(b))

/** What is compared of blocks, without their look. */
function comparedContent(blocks: readonly Block[]): unknown[] {
  return blocks.map((block) => {
    if (block.kind === 'table') return block.rows.map(({ cells }) => cells.map(({ blocks }) => comparedContent(blocks)))
    return tokenizeNode(0, block.runs.map(toTextRun)).map(keyOf)
  })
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
    referToNote: (reference) => (reference.localName === 'footnoteReference' ? footnotes : endnotes).refer(reference),
  }

  const text = layOutTabs(new WordWalk(context, path).read(childOf(root, 'body')))
  const body = [...text, ...footnotes.read(context, path), ...endnotes.read(context, path)]
  const headers = readMargins(context, path, sections, 'headerReference')
  const footers = readMargins(context, path, sections, 'footerReference')
  return { headers, body, footers }
}

/** A Word document with its notes after its text. Throws, with a message for the user, where it cannot be read whole. */
export const readWord = (bytes: Uint8Array, name: string) => readPackage(bytes, name, readDocument)
