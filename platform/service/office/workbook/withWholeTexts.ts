import { escape as escapeXml } from 'lodash-es'

/** A comment, or a text in which nothing is markup. One without an end takes all the rest: else each would be sought to the end. */
const COMMENT_OR_LITERAL = /<!--.*?(?:-->|$)|<!\[CDATA\[(.*?)(?:\]\]>|$)/gs
/** What stands before the formatted pieces of a text, or before its pronunciation. Some programs write an empty piece there. */
const FIRST_PIECE = /<((?:\w+:)?)t\b[^<>]*(?:\/>|>[^<]*<\/\1t>)(?=\s*<\1r(?:Ph)?\b)/g
const EMPTY_TEXT = /<((?:\w+:)?si)\s*\/>/g
/** A character by its number, such as a rare one in a name. None of these can be markup. */
const HIGH_CHARACTER = /&#([1-9]\d{4,}|x[1-9a-f][\da-f]{4,});/gi

/**
 * A sheet, or the list of texts that sheets share, written so that the library reads each text whole. It takes a first piece
 * without a format for the whole text, skips pieces with comments or literals, and miscounts the texts behind an empty one.
 * Of a character's number it takes only the last 16 bits, which is another character.
 */
export const withWholeTexts = (xml: string): string =>
  xml
    .replace(COMMENT_OR_LITERAL, (_, literal = '') => escapeXml(literal))
    .replace(FIRST_PIECE, '<$1r>$&</$1r>')
    .replace(EMPTY_TEXT, '<$1></$1>')
    .replace(HIGH_CHARACTER, (_, number: string) => String.fromCodePoint(Number(number.replace(/^x/i, '0x'))))
