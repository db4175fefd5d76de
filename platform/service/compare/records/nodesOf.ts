import type { HtmlDiffNode, Side } from '@/session/protocol/DiffRecord'
import type { ReadDocument } from '../../documents/ReadDocument'
import { type Span, spanTokens } from '../../documents/Span'
import type { NodeRange, Token } from '../../documents/Token'
import type { PlacedChange } from '../comparePassages'
import type { Neighbour } from '../describe/findNeighbours'

/** Types that the client marks as whole elements, with a placeholder on the other side. */
const OF_WHOLE_ELEMENTS = /^(para|line|table)_(insert|delete)/

function caret(token: Token | undefined, atEnd: boolean): NodeRange[] {
  if (!token?.node) return []
  const at = atEnd ? token.node.to : token.node.from
  return [{ id: token.node.id, from: at, to: at }]
}

/** One range for each node that a span reaches. An empty span gives the place where the other side's text would stand. */
function rangesOf(span: Span): NodeRange[] {
  const { within, from, to } = span
  if (from === to) return from > 0 ? caret(within[from - 1], true) : caret(within[from], false)
  const ranges: NodeRange[] = []
  for (const { node } of spanTokens(span)) {
    const last = ranges.at(-1)
    if (last && last.id === node?.id) last.to = node.to
    else if (node) ranges.push({ ...node })
  }
  return ranges
}

function toNodes(ranges: readonly NodeRange[]): HtmlDiffNode[] {
  const highlights = new Map<number, [number, number][]>()
  for (const { id, from, to } of ranges) highlights.set(id, [...(highlights.get(id) ?? []), [from, to]])
  return [...highlights].map(([id, own]) => ({ node_id: String(id), highlights: own }))
}

/** Where a document has no header, or no footer, the edge of its text stands for the place. */
function edgeOf({ page_header, body, page_footer }: ReadDocument, after: boolean): Neighbour | undefined {
  const passage = [...page_header, ...body, ...page_footer].at(after ? -1 : 0)
  return passage && { passage, after }
}

/** Beside a paragraph or a whole table stands a table, not its row. A workbook has nothing but rows. */
function besideNeighbour({ passage, after }: Neighbour, type: string): HtmlDiffNode[] {
  if (!OF_WHOLE_ELEMENTS.test(type)) return toNodes(caret(passage.tokens.at(after ? -1 : 0), after))
  const { table, section } = passage
  const isBesideTable = section === undefined && !type.startsWith('line') && table?.rows.at(after ? -1 : 0) === passage
  return [{ node_id: String(isBesideTable ? table.node : passage.node), after }]
}

/** The places of a change in a document that is shown as HTML. There is always one: without it a difference has no icon. */
export function nodesOf(change: PlacedChange, side: Side, document: ReadDocument): HtmlDiffNode[] {
  const { type, subType, edits, cells, pair, neighbours } = change
  const [passage] = pair[side]
  if (!passage) {
    const neighbour = neighbours[side] ?? edgeOf(document, subType === 'page_footer')
    return neighbour ? besideNeighbour(neighbour, type) : []
  }
  if (OF_WHOLE_ELEMENTS.test(type)) {
    const passages = type.startsWith('table') ? (passage.table?.rows ?? []) : pair[side]
    return passages.map(({ node }) => ({ node_id: String(node) }))
  }
  const nodes = toNodes(edits.flatMap((edit) => rangesOf(edit[side])))
  return nodes.length > 0 ? nodes : [{ node_id: String(cells?.[side].node ?? passage.cells?.[0].node ?? passage.node) }]
}
