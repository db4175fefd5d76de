import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { type Passage, tokensOf } from '../documents/Passage'
import { type Token, textOf } from '../documents/Token'

/** An account as a bank prints it, 6222 0243 0100 1234 567; a mobile number, 138 5176 5432; an identity card. */
const GROUPED = /^(?:\d{4}(?: \d{4}){2,4} \d{1,4}|1[3-9]\d \d{4} \d{4}|\d{6} \d{8} \d{4})$/
/** Four or more years or sizes: 2021 2022 2023 2024, 1200 2400 3600 4800. Hardly an account has only such groups. */
const LISTED = /^(?=\d{4} )(?:(?:(?:19|20)\d\d|\d+0)(?: |$))+$/

const isGroup = ({ text }: Token) => /^\d{1,8}$/.test(text)
const goesOn = (before: Token, token: Token) =>
  token.spaceBefore && isGroup(before) && isGroup(token) && before.node?.id === token.node?.id

function joinIn(tokens: readonly Token[]): Token[] {
  return splitBefore(tokens, (token, sofar) => !goesOn(sofar[sofar.length - 1], token)).flatMap((groups) => {
    const written = textOf(groups)
    if (!GROUPED.test(written) || LISTED.test(written)) return groups
    const [{ node }, last] = [groups[0], groups[groups.length - 1]]
    return {
      ...groups[0],
      text: written,
      chars: groups.flatMap(({ chars }) => chars),
      node: node && last.node && { ...node, to: last.node.to },
    }
  })
}

/** Each of these numbers has a group of four behind another. */
const hasGroups = (tokens: readonly Token[]) =>
  tokens.some((token, place) => token.text.length === 4 && place > 0 && goesOn(tokens[place - 1], token))

/** Makes each account, mobile number and identity card that is written in groups one word. */
export function joinGroupedNumbers(text: Pick<Passage, 'tokens' | 'cells'>): Pick<Passage, 'tokens' | 'cells'> {
  if (!hasGroups(text.tokens)) return text
  const cells = text.cells?.map((cell) => ({ ...cell, tokens: joinIn(cell.tokens) }))
  return { tokens: cells ? tokensOf(cells) : joinIn(text.tokens), cells }
}
