import type { Element } from '@xmldom/xmldom'
import { compact, differenceWith, isEqual, memoize, uniqWith } from 'lodash-es'
import { keyOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import type { TextsByPage } from '../../documents/WordSection'
import type { Block } from '../OfficeDocument'
import { toTextRun } from '../toTextRun'
import { attributeOf, childrenOf, relationshipIdsOf, switchAt } from '../xmlElements'
import { type WordContext, WordWalk } from './WordWalk'

/**
 * The headers or the footers that the pages of each section show. A section has those of the one before, unless it names
 * others.
 */
export function readMargins(
  context: WordContext,
  mainPath: string,
  sections: readonly Element[],
  referenceName: string,
): TextsByPage<Block[]>[] {
  const read = memoize((path: string) => new WordWalk(context, path).read(context.parts.xml(path)))
  const isEvenShown = switchAt(context.parts.relatedXml(mainPath, 'settings'), 'evenAndOddHeaders')
  const inForce = new Map<string | undefined, Block[]>()
  return sections.map((section) => {
    for (const reference of childrenOf(section, referenceName)) {
      const [id] = relationshipIdsOf(reference)
      inForce.set(attributeOf(reference, 'type'), read(context.parts.relationship(mainPath, id).target))
    }
    const textFor = (kind: string) => inForce.get(kind) ?? []
    return {
      first: switchAt(section, 'titlePg') ? textFor('first') : undefined,
      odd: textFor('default'),
      even: textFor(isEvenShown ? 'even' : 'default'),
    }
  })
}

/** What is compared of blocks, without their look. */
function comparedContent(blocks: readonly Block[]): unknown[] {
  return blocks.map((block) => {
    if (block.kind === 'table') return block.rows.map(({ cells }) => cells.map(({ blocks }) => comparedContent(blocks)))
    return tokenizeNode(0, block.runs.map(toTextRun)).map(keyOf)
  })
}

const isSameContent = (a: Block[], b: Block[]) => isEqual(comparedContent(a), comparedContent(b))

/** Each text once, section by section. What only goes on in the next one is not given again. */
export function listTexts(margins: readonly TextsByPage<Block[]>[]): Block[] {
  let before: Block[][] = []
  return margins.flatMap(({ first, odd, even }) => {
    const shown = uniqWith(compact([first, odd, even]), isSameContent)
    const added = differenceWith(shown, before, isSameContent)
    before = shown
    return added.flat()
  })
}
