import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { diffArrays } from 'diff'
import { isEqual } from 'lodash-es'
import { keysOf } from '../../compare/describe/findEdits'
import { keyOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { type Paragraph, type Run, runsText } from '../OfficeDocument'
import { shownText } from '../runsHtml'
import { toTextRun } from '../toTextRun'
import type { RevisedParagraph, RevisedRun, TrackedChange } from './Revision'

/** Past this many changed pieces, the text is replaced as a whole. */
const MOST_EDITS = 1500

/** A token, the gap between two, or a paragraph's end. Unlike in the comparison gaps count: both texts must come back whole. */
type Piece = { key: string } & ({ run: RevisedRun } | { ends: Paragraph })

function textPieces(ownRuns: readonly Run[]): Piece[] {
  const runs = ownRuns.map((run) => ({ ...run, text: shownText(run.text), pageField: undefined }))
  const text = runs.map(({ text }) => text).join('')
  const formats = runs.flatMap(({ text, format }) => Array.from({ length: text.length }, () => format))
  const piece = (from: number, to: number, key = text.slice(from, to)): Piece[] =>
    to > from ? [{ key, run: { text: text.slice(from, to), format: formats[from] } }] : []

  let reached = 0
  const tokens = tokenizeNode(0, runs.map(toTextRun))
  const keys = keysOf(tokens)
  const pieces = tokens.flatMap((token, index) => {
    const [gapFrom, from] = [reached, token.node?.from ?? reached]
    reached = from + token.text.length
    // an equal part of another number in words is another one, too: 三 in 三分之二 and 三分之一
    return [...piece(gapFrom, from), ...piece(from, reached, `${keyOf(token)} ${keys[index]}`)]
  })
  return [...pieces, ...piece(reached, text.length)]
}

/** A title that a page repeats stays text: it could only be found again with the styles of its document. */
const pageNumberOf = ({ pageField }: Run) => (pageField === 'STYLEREF' ? undefined : pageField)

function piecesOf(paragraph: Paragraph): Piece[] {
  const parts = splitBefore(paragraph.runs, (run, [first]) => pageNumberOf(run) !== pageNumberOf(first))
  const pieces = parts.flatMap((runs): Piece[] => {
    const pageNumber = pageNumberOf(runs[0])
    // the same one, whatever number was stored last
    return pageNumber
      ? [{ key: `{${pageNumber}}`, run: { text: runsText(runs), format: runs[0].format, pageNumber } }]
      : textPieces(runs)
  })
  return [...pieces, { key: '\r', ends: paragraph }]
}

interface Stretch {
  value: Piece[]
  change?: TrackedChange
}

const isBlank = (piece: Piece) => 'run' in piece && piece.run.text.trim() === ''

/** Changes with only blanks between them are one: a rephrased sentence has these in common, whatever its words. */
function joinOverBlanks(stretches: Stretch[]): Stretch[] {
  const isCommon = ({ value, change }: Stretch) => !change && !value.every(isBlank)
  const without = (group: Stretch[], own: TrackedChange) =>
    group.filter(({ change }) => change !== own).flatMap(({ value }) => value)
  return splitBefore(stretches, (next, [first]) => isCommon(next) || isCommon(first)).flatMap((group) =>
    group.length === 1
      ? group
      : [
          { value: without(group, 'inserted'), change: 'deleted' },
          { value: without(group, 'deleted'), change: 'inserted' },
        ],
  )
}

function trackPieces(left: Piece[], right: Piece[]): Stretch[] {
  const changes = diffArrays(left, right, { comparator: (a, b) => a.key === b.key, maxEditLength: MOST_EDITS })
  if (!changes) {
    return [
      { value: left, change: 'deleted' },
      { value: right, change: 'inserted' },
    ]
  }
  return joinOverBlanks(
    changes.map(({ value, added, removed }) => ({
      value,
      change: added ? 'inserted' : removed ? 'deleted' : undefined,
    })),
  )
}

const isAlike = (a: RevisedRun, b: RevisedRun) => !(a.pageNumber ?? b.pageNumber) && isEqual(a.format, b.format)

/** Paragraphs that stand for each other, as one text with tracked changes. Either side may be empty. */
export function reviseParagraphs(left: readonly Paragraph[], right: readonly Paragraph[]): RevisedParagraph[] {
  const [a, b] = [left.flatMap(piecesOf), right.flatMap(piecesOf)]
  // where both sides have text it ends together, whatever became of the ends in between
  const [, lastEnd = []] = a.length > 0 && b.length > 0 ? [a.splice(-1), b.splice(-1)] : []

  const paragraphs: RevisedParagraph[] = []
  const runs: RevisedRun[] = []
  for (const { value, change } of [...trackPieces(a, b), { value: lastEnd }]) {
    for (const piece of value) {
      const last = runs.at(-1)
      if ('ends' in piece)
        paragraphs.push({ runs: runs.splice(0), level: piece.ends.level, align: piece.ends.align, change })
      else if (last && last.change === change && isAlike(last, piece.run)) last.text += piece.run.text
      else runs.push({ ...piece.run, change })
    }
  }
  return paragraphs
}
