import { escape as escapeXml } from 'lodash-es'

/** A comment, or a text in which nothing is markup. One without an end takes all the rest: else each would be sought to the end. */
const COMMENT_OR_LITERAL = /<!--.*?(?:-->|$)|<!\[CDATA\[(.*?)(?:\]\]>|$)/gs
/** What stands before the formatted pieces of a text, or before its pronunciation. Some programs write an empty piece there. */
const FIRST_PIECE = /<((?:\w+:)?)t\b[^<>]*(?:\/>|>[^<]*<\/\1t>)(?=\s*<\1r(?:Ph)?\b)/g
const EMPTY_TEXT = /<((?:\w+:)?si)\s*\/>/g

/**
 * A sheet, or the list of texts that sheets share, written so that the library reads each text whole. It takes a first piece
 * without a format for the whole text, skips pieces with comments or literals, and miscounts the texts behind an empty one.
 */
export const withWholeTexts = (xml: string): string =>
  xml
    .replace(COMMENT_OR_LITERAL, (_, literal = '') => escapeXml(literal))
    .replace(FIRST_PIECE, '<$1r>$&</$1r>')
    .replace(EMPTY_TEXT, '<$1></$1>')
