import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { joinLookAlikes } from './joinLookAlikes'

/** A rectangle on a page of a PDF, in points of the page as it is shown. Pages count from 0. */
export interface PageBox {
  page: number
  box: Box
}

export interface PlacedLine {
  page: number
  line: LayoutLine
}

export interface PlacedChar extends PlacedLine, PageBox {
  text: string
  /** When it was written, counted on its page: the order is the text's own, whatever the design. */
  turn?: number
  /** As `LayoutChar` has it. */
  symbolFont?: string
}

/** A stretch of the text of one node of a document that is shown as HTML, in UTF-16 units; `to` is excluded. */
export interface NodeRange {
  id: number
  from: number
  to: number
}

/** The looks that change what a text says. Bold and italics do not. */
export const TEXT_STYLES = ['struck', 'raised', 'lowered', 'hidden', 'framed'] as const
export type TextStyle = (typeof TEXT_STYLES)[number]

/** The smallest thing that is marked: a number, a word, one character of a script without word gaps, or a picture. */
export interface Token {
  /** For a picture, a label to show in its stead. */
  text: string
  spaceBefore: boolean
  /** In the order of `TEXT_STYLES`. */
  styles?: readonly TextStyle[]
  /** Stands for the content of what has no text; it is compared instead of `text`. */
  hash?: string
  /** A picture or a text that has its own place on the page: where it stands in the text says nothing. */
  isFloating?: boolean
  /** Its place in a PDF. Empty where it has a `node`. */
  chars: PlacedChar[]
  /** Its place in a document that is shown as HTML. */
  node?: NodeRange
}

/** Stands for a hyphen at a line's end, which may be part of the word or only of the typesetting. */
export const SOFT_HYPHEN = '\u00ad'

/** A row of dots that leads to a number. */
export const LEADER = '[.…·](?: ?[.…·]){3,}'
/** What fills a line up to a text, or for a pen. It is one token, and its length is typesetting. */
export const FILLER = `${LEADER}|_{4,}|-{4,}`
const IS_FILLER = new RegExp(`^(?:${FILLER})$`)

export const PICTURE_LABEL = '[图片]'
/** Stands for a character that can be seen, but not read. */
export const NAMELESS_LABEL = '□'

export const isPicture = ({ text, hash }: Token) => hash !== undefined && text !== NAMELESS_LABEL

const plainText = ({ text }: Token) => text.replaceAll(SOFT_HYPHEN, '')

export const isFiller = ({ text }: Token) => text.length > 3 && IS_FILLER.test(text)

/** What a token is compared by. */
export function keyOf(token: Token): string {
  if (isFiller(token)) return /^[_-]/.test(token.text) ? token.text.slice(0, 4) : '....'
  const content = token.hash === undefined ? joinLookAlikes(plainText(token)) : `\0${token.hash}`
  return token.styles?.length ? `${content}\0${token.styles}` : content
}

/** The tokens as a person reads them. */
export const textOf = (tokens: readonly Token[]) =>
  tokens
    .map(({ text, spaceBefore }, index) => (index > 0 && spaceBefore ? ` ${text}` : text))
    .join('')
    .replaceAll(SOFT_HYPHEN, '')
