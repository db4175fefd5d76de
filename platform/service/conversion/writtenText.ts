import { type Token, textOf } from '../documents/Token'

/** A PDF can hold characters that XML forbids; with one of them Word and Excel would refuse the whole file. */
const NOT_IN_XML = /[\p{Cc}\p{Cs}\ufffe\uffff]/gu

/** The tokens as a converted document holds them: without pictures. */
export function writtenText(tokens: readonly Token[]): string {
  return textOf(tokens.filter(({ hash }) => hash === undefined)).replace(NOT_IN_XML, '')
}
