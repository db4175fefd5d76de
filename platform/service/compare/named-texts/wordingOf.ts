import type { LayoutChar, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { memoize } from 'lodash-es'
import { joinLookAlikes } from '../../documents/joinLookAlikes'
import { withPlainHyphens } from '../../documents/tokenize'

/** What a text says, however it is spaced and broken into lines. */
export const wordingOf = (text: string) => joinLookAlikes(withPlainHyphens(text)).replace(/[\s\u00ad]/g, '')

/** Nobody can tell what a character without a code says. */
export const wordingOfChar = ({ text, shape }: LayoutChar) => (shape === undefined ? wordingOf(text) : '\0')

/** Kept with the line, since one text after another is looked for in it. */
export const wordingOfLine = memoize(({ chars }: LayoutLine) => chars.map(wordingOfChar).join(''))
wordingOfLine.cache = new WeakMap()
