import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { diffArrays } from 'diff'
import { sumBy } from 'lodash-es'
import { type Passage, tokensOf } from '../../documents/Passage'
import type { ReadDocument } from '../../documents/ReadDocument'
import type { Token } from '../../documents/Token'
import { replaceTokens } from './replaceTokens'

/** Past this many blanks of other lengths, the two are different forms. */
const MOST_EDITS = 1500

const isBlank = ({ text }: Token) => /^_+$/.test(text)
const blanksIn = ({ body }: ReadDocument) => tokensOf(body).filter(isBlank)
const lengthOf = (parts: readonly Token[]) => sumBy(parts, ({ text }) => text.length)

/** The blanks that stand right below another one in their text, and may be its rest. */
function findRests({ body }: ReadDocument): Set<Token> {
  const texts = body.flatMap((passage): Pick<Passage, 'tokens'>[] => passage.cells ?? [passage])
  const isRest = (token: Token, before: Token | undefined) =>
    before && isBlank(before) && isBlank(token) && before.chars.at(-1)?.line !== token.chars[0]?.line
  return new Set(texts.flatMap(({ tokens }) => tokens.filter((token, index) => isRest(token, tokens[index - 1]))))
}

function joinParts(parts: readonly Token[]): Token {
  const text = parts.map((part) => part.text).join('')
  return { ...parts[0], text, chars: parts.flatMap(({ chars }) => chars) }
}

function joinBlanks(document: ReadDocument, other: ReadDocument): ReadDocument {
  const rests = findRests(document)
  if (rests.size === 0) return document
  const blanks = blanksIn(document)
  const [own, others] = [blanks, blanksIn(other)].map((all) => all.map(({ text }) => text.length))
  const changes = diffArrays(own, others, { maxEditLength: MOST_EDITS }) ?? []
  /** For the first part of each broken blank the whole, and nothing for the others. */
  const read = new Map<Token, Token[]>()
  let at = 0
  for (const [index, { added, removed, count }] of changes.entries()) {
    if (removed) {
      const instead = changes[index + 1]?.added ? changes[index + 1].value : []
      const isWhole = (parts: readonly Token[]) => instead.includes(lengthOf(parts))
      const changed = blanks.slice(at, at + count)
      for (const parts of splitBefore(changed, (blank, sofar) => isWhole(sofar) || !rests.has(blank))) {
        if (isWhole(parts)) for (const part of parts) read.set(part, part === parts[0] ? [joinParts(parts)] : [])
      }
    }
    if (!added) at += count
  }
  const replace = (tokens: Token[]) => tokens.flatMap((token) => read.get(token) ?? token)
  return { ...document, body: replaceTokens(document.body, replace) }
}

/**
 * Joins the parts of a blank that is longer than its line, where the other document has one of just that length. Lines for a
 * pen that stand one below the other stay apart.
 */
export function joinBrokenBlanks(left: ReadDocument, right: ReadDocument): [ReadDocument, ReadDocument] {
  return [joinBlanks(left, right), joinBlanks(right, left)]
}
