import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Passage } from '../documents/Passage'
import { keyOf, type Token } from '../documents/Token'
import { tokenizeNode } from '../documents/tokenize'
import type { NamedParagraph, NamedText, TextsByPage } from '../documents/WordSection'
import { asPrinted } from './asPrinted'
import { type Block, type Paragraph, type Row, type Run, runsText } from './OfficeDocument'
import { shownText } from './runsHtml'
import { toTextRun } from './toTextRun'

/** The paragraphs and rows of which each gives a passage. */
const partsOf = (blocks: readonly Block[]): (Paragraph | Row)[] =>
  blocks.flatMap((block) => {
    if (block.kind === 'paragraph') return [block]
    return block.rows.flatMap((row) => [row, ...partsOf(row.cells.flatMap(({ blocks }) => blocks).filter(isTable))])
  })

const isTable = ({ kind }: Block) => kind === 'table'
const isParagraph = (block: Block) => block.kind === 'paragraph'
const paragraphsOf = (part: Paragraph | Row): Paragraph[] =>
  'runs' in part ? [part] : part.cells.flatMap(({ blocks }) => blocks.filter(isParagraph))

/** What is printed of a paragraph: neither hidden text nor the label of a picture. */
function piecesOf(runs: readonly Run[]): NamedParagraph['pieces'] {
  const printed = runs.filter(({ object, format }) => !object && !format.isHidden)
  // a number of two digits may stand in two runs
  return splitBefore(printed, ({ pageField }, [first]) => pageField !== first.pageField).map((alike) => ({
    text: shownText(runsText(asPrinted(alike))),
    field: alike[0].pageField,
  }))
}

const contentOf = (tokens: readonly Token[]) => tokens.map(keyOf).join(' ')

/**
 * Gives the function that tells what the headers or the footers of a section say. `shown` are their passages, where those
 * that several sections have stand once, compared as `toCompared` gives their runs.
 */
export function nameTexts(shown: readonly Passage[], toCompared: (runs: readonly Run[]) => readonly Run[]) {
  const nodes = new Map(shown.map(({ tokens, node }) => [contentOf(tokens), node]))

  const nameText = (blocks: readonly Block[]): NamedText =>
    partsOf(blocks).map((part) => {
      const paragraphs = paragraphsOf(part)
      return {
        node: nodes.get(contentOf(paragraphs.flatMap(({ runs }) => tokenizeNode(0, toCompared(runs).map(toTextRun))))),
        paragraphs: paragraphs.map(({ runs, role }) => ({ pieces: piecesOf(runs), isFloating: role === 'box' })),
      }
    })

  return ({ first, odd, even }: TextsByPage<Block[]>): TextsByPage<NamedText> => ({
    first: first && nameText(first),
    odd: nameText(odd),
    even: nameText(even),
  })
}
