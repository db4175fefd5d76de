import type { Element } from '@xmldom/xmldom'
import { sortBy } from 'lodash-es'
import type { Paragraph, Run, TextFormat } from '../OfficeDocument'
import { attributeOf, childOf, childrenOf, numberAt, pointsOf, switchAt, valueAt } from '../xmlElements'

/** The outline level that stands for "no heading". */
const BODY_LEVEL = 9

const ALIGNMENTS = new Map<string | undefined, Paragraph['align']>([
  ['center', 'center'],
  ['right', 'right'],
  ['end', 'right'],
  ['both', 'justify'],
  ['distribute', 'justify'],
])
const SCRIPTS = new Map<string | undefined, TextFormat['script']>([
  ['superscript', 'raised'],
  ['subscript', 'lowered'],
])

/** The styles of a table of contents. WPS has others for one that was made by hand. */
const CONTENTS = /^(toc|contents|\S*目录) \d$/

/** In half-points, where the document states none. */
export const DEFAULT_SIZE = 20

export interface RunFormat extends TextFormat {
  isWhite?: boolean
  /** The text or its paragraph has a colour behind it. */
  isShaded?: boolean
  isCapitals?: boolean
  font?: string
  /** In half-points, above the line. */
  position?: number
}

export interface WordRun extends Run {
  format: RunFormat
}

/** Whether a run's or a paragraph's properties put a colour behind the text. */
function shadingOf(properties: Element | undefined): boolean | undefined {
  const [shading, highlight] = [childOf(properties, 'shd'), valueAt(properties, 'highlight')]
  if (!shading && !highlight) return undefined
  const colors = [attributeOf(shading, 'fill') ?? 'auto', highlight ?? 'none']
  const hasPattern = !['clear', 'nil'].includes(attributeOf(shading, 'val') ?? 'clear')
  return hasPattern || colors.some((color) => !/^(?:auto|none|white|f{6})$/i.test(color))
}

/** `base` with what a run's properties say laid over it. */
function withProperties(base: RunFormat, properties: Element | undefined): RunFormat {
  if (!properties) return base
  const script = valueAt(properties, 'vertAlign')
  const color = valueAt(properties, 'color')
  const strikes = [switchAt(properties, 'strike'), switchAt(properties, 'dstrike')]
  return {
    isBold: switchAt(properties, 'b') ?? base.isBold,
    isItalic: switchAt(properties, 'i') ?? base.isItalic,
    isUnderlined: switchAt(properties, 'u') ?? base.isUnderlined,
    isStruck: strikes.includes(true) || (!strikes.includes(false) && base.isStruck),
    isHidden: switchAt(properties, 'vanish') ?? base.isHidden,
    isWhite: color ? /^f{6}$/i.test(color) : base.isWhite,
    isShaded: shadingOf(properties) ?? base.isShaded,
    isCapitals: switchAt(properties, 'caps') ?? base.isCapitals,
    isSmallCapitals: switchAt(properties, 'smallCaps') ?? base.isSmallCapitals,
    script: script ? SCRIPTS.get(script) : base.script,
    font: attributeOf(childOf(properties, 'rFonts'), 'ascii') ?? base.font,
    size: numberAt(properties, 'sz') ?? base.size,
    position: numberAt(properties, 'position') ?? base.position,
  }
}

function indentOf(element: Element | undefined): Paragraph['indent'] {
  if (!element) return undefined
  const points = (name: string) => pointsOf(element, name) || 0
  return { left: points('left') || points('start'), firstLine: points('firstLine') - points('hanging') }
}

const FILLERS = new Map<string | undefined, string>([
  ['dot', '.'],
  ['middleDot', '·'],
  ['hyphen', '-'],
  ['underscore', '_'],
  ['heavy', '_'],
])

function tabStopsOf(element: Element | undefined): Paragraph['tabStops'] {
  if (!element) return undefined
  const stops = childrenOf(element, 'tab').filter((tab) => !['clear', 'bar'].includes(attributeOf(tab, 'val') ?? ''))
  return sortBy(
    stops.map((tab) => ({
      place: pointsOf(tab, 'pos'),
      filler: FILLERS.get(attributeOf(tab, 'leader')),
    })),
    'place',
  )
}

/** What a document's styles add to the properties that its paragraphs and runs state themselves. */
export class WordStyles {
  readonly #styles: Map<string | undefined, Element>
  readonly #defaultStyleId: string | undefined
  readonly #defaultFormat: RunFormat
  readonly #chains = new Map<string | undefined, Element[]>()

  constructor(root: Element | undefined) {
    const styles = childrenOf(root, 'style').filter((style) => attributeOf(style, 'styleId'))
    this.#styles = new Map(styles.map((style) => [attributeOf(style, 'styleId'), style]))
    const isDefault = (style: Element) =>
      attributeOf(style, 'type') === 'paragraph' && ['1', 'true'].includes(attributeOf(style, 'default') ?? '')
    this.#defaultStyleId = attributeOf(styles.find(isDefault), 'styleId')
    this.#defaultFormat = withProperties({ size: DEFAULT_SIZE }, childOf(root, 'docDefaults', 'rPrDefault', 'rPr'))
  }

  runFormat(base: RunFormat, properties: Element | undefined): RunFormat {
    return withProperties(this.#withStyle(base, valueAt(properties, 'rStyle')), properties)
  }

  /** A paragraph's look, the format that its runs start from, and the list that numbers it. */
  paragraph(properties: Element | undefined) {
    const styleId = valueAt(properties, 'pStyle') ?? this.#defaultStyleId
    const styles = this.#chain(styleId)
    const sources = [properties, ...styles.map((style) => childOf(style, 'pPr'))]
    const nearest = <Value>(read: (source: Element | undefined) => Value | undefined) =>
      sources.map(read).find((value) => value !== undefined)

    const name = valueAt(styles[0], 'name')?.toLowerCase() ?? ''
    const namedLevel = name === 'title' ? '1' : /^heading (\d)$/.exec(name)?.[1]
    const outline = nearest((source) => numberAt(source, 'outlineLvl')) ?? Number(namedLevel ?? BODY_LEVEL + 1) - 1
    const look: Omit<Paragraph, 'kind' | 'runs'> = {
      level: outline >= 0 && outline < BODY_LEVEL ? outline + 1 : undefined,
      role: CONTENTS.test(name) ? 'contents' : undefined,
      align: ALIGNMENTS.get(nearest((source) => valueAt(source, 'jc'))),
      indent: indentOf(nearest((source) => childOf(source, 'ind'))),
      tabStops: tabStopsOf(nearest((source) => childOf(source, 'tabs'))),
    }
    const list = {
      id: nearest((source) => valueAt(source, 'numPr', 'numId')),
      level: nearest((source) => numberAt(source, 'numPr', 'ilvl')),
      styleId,
    }
    const format = this.#withStyle(this.#defaultFormat, styleId)
    return { look, list, format: { ...format, isShaded: nearest(shadingOf) || format.isShaded } }
  }

  #withStyle(base: RunFormat, styleId: string | undefined): RunFormat {
    return this.#chain(styleId).reduceRight((format, style) => withProperties(format, childOf(style, 'rPr')), base)
  }

  /** A style and those that it is based on, the nearest first. */
  #chain(styleId: string | undefined): Element[] {
    const known = this.#chains.get(styleId)
    if (known) return known
    const chain: Element[] = []
    let style = this.#styles.get(styleId)
    for (; style && !chain.includes(style); style = this.#styles.get(valueAt(style, 'basedOn'))) chain.push(style)
    this.#chains.set(styleId, chain)
    return chain
  }
}
