import type { Element } from '@xmldom/xmldom'
import { knownSymbol } from '../../documents/symbolText'
import { attributeOf, childOf, childrenOf, numberAt, switchAt, valueAt } from '../xmlElements'
import { formatNumber } from './formatNumber'

const LEVELS = 9

interface List {
  /** By level. */
  definitions: (Element | undefined)[]
  /** The count so far, by level. Lists that stand on one abstract definition count on together. */
  counts: (number | undefined)[]
  /** By level: where the count starts anew when this list is first used. */
  restarts: Map<number, number>
}

/** What a paragraph says about its number. Without a level, the list's level that names its style counts. */
export interface ListPlace {
  id?: string
  level?: number
  styleId?: string
}

/** Some programs don't state the first level. */
const atLevel = (elements: Element[], level: number) =>
  elements.find((element) => (attributeOf(element, 'ilvl') ?? '0') === String(level))

/** Newer formats come wrapped, with an older one to fall back on. */
const formatOf = (definition: Element | undefined) =>
  valueAt(definition, 'numFmt') ?? valueAt(definition, 'AlternateContent', 'Fallback', 'numFmt')

const startOf = (definition: Element | undefined) => numberAt(definition, 'start') ?? 0

function bulletOf(definition: Element): string {
  const font = attributeOf(childOf(definition, 'rPr', 'rFonts'), 'ascii') ?? ''
  const text = valueAt(definition, 'lvlText') ?? ''
  return text.replace(/\p{Co}/gu, (sign) => knownSymbol(font, sign.charCodeAt(0)) ?? '•')
}

/** What stands before a paragraph of a list. */
export interface ListLabel {
  /** The number or the bullet, with the gap that follows. */
  text: string
  /** How it is set, where that differs from the end of its paragraph. */
  properties?: Element
  /** What is drawn in place of the bullet. */
  picture?: Element
}

/** Gives the automatic numbers of a document, paragraph by paragraph in reading order. */
export class ListCounter {
  readonly #lists = new Map<string | undefined, List>()
  readonly #pictures: Map<string | undefined, Element>

  constructor(root: Element | undefined) {
    const pictures = childrenOf(root, 'numPicBullet')
    this.#pictures = new Map(pictures.map((picture) => [attributeOf(picture, 'numPicBulletId'), picture]))
    const abstracts = childrenOf(root, 'abstractNum')
    const byId = new Map(abstracts.map((abstract) => [attributeOf(abstract, 'abstractNumId'), abstract]))
    const byStyle = new Map(abstracts.map((abstract) => [valueAt(abstract, 'styleLink') ?? '', abstract]))
    const counts = new Map(abstracts.map((abstract): [Element | undefined, List['counts']] => [abstract, []]))

    for (const list of childrenOf(root, 'num')) {
      const named = byId.get(valueAt(list, 'abstractNumId'))
      const link = valueAt(named, 'numStyleLink')
      const abstract = (link && byStyle.get(link)) || named
      const [levels, overrides] = [childrenOf(abstract, 'lvl'), childrenOf(list, 'lvlOverride')]
      const restarts: List['restarts'] = new Map()
      const definitions = Array.from({ length: LEVELS }, (_, level) => {
        const override = atLevel(overrides, level)
        const start = numberAt(override, 'startOverride')
        if (start !== undefined) restarts.set(level, start)
        return childOf(override, 'lvl') ?? atLevel(levels, level)
      })
      this.#lists.set(attributeOf(list, 'numId'), { definitions, counts: counts.get(abstract) ?? [], restarts })
    }
  }

  /** Counts a paragraph and gives its label, if it has one. */
  next({ id, level: statedLevel, styleId }: ListPlace): ListLabel | undefined {
    const list = id === undefined ? undefined : this.#lists.get(id)
    if (!list) return undefined
    const { definitions } = list
    const level =
      statedLevel ??
      Math.max(
        0,
        definitions.findIndex((each) => styleId && valueAt(each, 'pStyle') === styleId),
      )
    const definition = definitions[level]
    if (!definition) return undefined

    count(list, level)
    const label = formatOf(definition) === 'bullet' ? bulletOf(definition) : numberOf(list, definition)
    if (!label) return undefined
    const gap = valueAt(definition, 'suff') === 'nothing' ? '' : ' '
    const picture = this.#pictures.get(valueAt(definition, 'lvlPicBulletId'))
    return { text: label + gap, properties: childOf(definition, 'rPr'), picture }
  }
}

function count({ definitions, counts, restarts }: List, level: number) {
  for (const [own, definition] of definitions.entries()) {
    const counted = counts[own]
    if (own > level) {
      // `lvlRestart` names, from 1, the lowest level after which this one starts anew; 0 is none
      if (level < (numberAt(definition, 'lvlRestart') ?? own)) counts[own] = undefined
    } else if (own === level || counted === undefined) {
      counts[own] = restarts.get(own) ?? (counted === undefined ? startOf(definition) : counted + 1)
      restarts.delete(own)
    }
  }
}

/** "%1.%2" holds the counts of the first two levels. `isLgl` turns letters into digits: "Section 1.01" in "Article I". */
function numberOf({ definitions, counts }: List, definition: Element): string {
  const isInDigits = switchAt(definition, 'isLgl')
  return (valueAt(definition, 'lvlText') ?? '').replace(/%([1-9])/g, (_, place) => {
    const named = definitions[place - 1]
    const format = formatOf(named)
    const isKept = !isInDigits || format === 'decimalZero'
    return formatNumber(counts[place - 1] ?? startOf(named), isKept ? format : 'decimal')
  })
}
