import type { CompareConfig } from '@/session/protocol/CompareConfig'
import { type Cell, type Passage, tokensOf } from '../../documents/Passage'
import { spanTokens, wholeSpan } from '../../documents/Span'
import { isFiller, keyOf, type Token, textOf } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'
import { type Edit, editSize, findEdits, findEditsInCells } from './findEdits'
import { isAmount, signsOf } from './signsOf'

/** One difference, before it is given its boxes. */
export interface Change {
  type: string
  subType?: string
  edits: Edit[]
  /** What encloses it on each side: the paragraph, or the whole row, so that its line crosses no other cell. */
  around: { left: readonly Token[]; right: readonly Token[] }
  /** The changed cell, which may be empty on one side. */
  cells?: { left: Cell; right: Cell }
  /** It also tells that a merged cell reaches to places that are blank in the other document. */
  tellsMerge?: boolean
}

/** From these shares of changed text on, characters or the whole paragraph count as replaced, not changed. */
const REPLACED = { chars: 0.4, paragraph: 0.75 }

/** Signs that Unicode calls punctuation but that carry a value (%, &, #, /, *) are not among these. */
const PUNCTUATION = /[\s,.;:!?'"()[\]{}\-，。、；：！？‘’“”（）【】《》〈〉「」『』—–…·]/g
const FIGURE = /\d+(?:[.,:．/]\d+)*/g

/** Letter case makes another unit of the one behind a number: "10 Mb" and "10 MB", "5 mW" and "5 MW", but not "5 KM". */
function changesUnit({ left, right }: Edit): boolean {
  const [a, b] = [left, right].map((span) => spanTokens(span)[0].text)
  const isUnit = a.length <= 2 && /\d$/.test(left.within[left.from - 1]?.text)
  return isUnit && a.match(/^m|b$/gi)?.join() !== b.match(/^m|b$/gi)?.join()
}

function subTypeOf({ left, right }: Edit, config: CompareConfig): string | undefined {
  const [a, b] = [spanTokens(left), spanTokens(right)]
  // a bullet may mark what was chosen
  if ([...a, ...b].some(({ hash, text }) => hash !== undefined || text === '•')) return undefined
  const bare = (tokens: Token[]) =>
    tokens.map(keyOf).map((key) => (/\p{Nd}/u.test(key) ? key : key.replace(PUNCTUATION, '')))
  const [bareA, bareB] = [bare(a).join(''), bare(b).join('')]
  const hasDigit = /\p{Nd}/u.test(bareA + bareB)
  // "anyone" and "any one" are other words
  if (!hasDigit && a.map(keyOf).join('') === b.map(keyOf).join('')) return undefined
  if (bareA === bareB && !hasDigit) return signsOf(left) === signsOf(right) ? 'punctuation' : undefined
  if (a.map(keyOf).join(' ').toLowerCase() === b.map(keyOf).join(' ').toLowerCase()) {
    return changesUnit({ left, right }) ? undefined : 'letter_case'
  }
  // a kind of its own only in the editions that offer the choice
  if (!hasDigit || config.ignore_arabic_numeral === undefined || /\p{L}/u.test(bareA + bareB)) return undefined
  // another sign, currency or percent mark is more than another figure
  const isFigureOnly = bareA.replace(FIGURE, '') === bareB.replace(FIGURE, '') && signsOf(left) === signsOf(right)
  return isFigureOnly ? 'arabic_numeral' : undefined
}

function verbOf(edits: Edit[], changedShare: number): string {
  if (edits.every(({ left }) => left.from === left.to)) return 'insert'
  if (edits.every(({ right }) => right.from === right.to)) return 'delete'
  return changedShare >= REPLACED.chars ? 'replace' : 'change'
}

const changedShare = (edits: Edit[], { left, right }: Change['around']) =>
  edits.reduce((sum, edit) => sum + editSize(edit), 0) / (left.length + right.length)

/** One change for each kind of edit, since each kind is filtered and ignored by itself. */
function byKind(edits: Edit[], around: Change['around'], config: CompareConfig, type?: string): Change[] {
  const kinds = new Map<string | undefined, Edit[]>()
  for (const edit of edits) {
    const subType = subTypeOf(edit, config)
    kinds.set(subType, [...(kinds.get(subType) ?? []), edit])
  }
  return [...kinds].map(([subType, own]) => ({
    type: type ?? `chars_${verbOf(own, changedShare(own, around))}`,
    subType,
    edits: own,
    around,
  }))
}

function asWhole(type: string, left: readonly Token[], right: readonly Token[], subType?: string): Change {
  return { type, subType, edits: [{ left: wholeSpan(left), right: wholeSpan(right) }], around: { left, right } }
}

/** The cells of a row, or of the halves of a cut one. None where the passages have no columns in common. */
export function cellsOf(rows: Passage[]): Cell[] {
  const [{ cells = [] }] = rows
  if (rows.length === 1) return cells
  if (rows.some((row) => row.cells?.length !== cells.length)) return []
  return cells.map((cell, column) => ({ ...cell, tokens: rows.flatMap((row) => row.cells?.[column].tokens ?? []) }))
}

/**
 * The words that name a row may go over any columns. What stands behind them counts for each column, and so does an
 * amount in their place.
 */
function withoutLabel(cells: Cell[]): Cell[] {
  const label = cells.map(({ tokens, shown = [] }) => (tokens.length > 0 ? tokens : shown)).find(({ length }) => length)
  if (!label || isAmount(textOf(label))) return cells
  return cells.map((cell) => (cell.isRest && cell.shown?.[0] === label[0] ? { ...cell, shown: undefined } : cell))
}

/** Finds the text of a merged cell that reaches to a place in one document, where the other has an empty cell. */
function findUncovered(left: Cell, right: Cell): Edit[] {
  const isBlank = left.tokens.length === 0 && right.tokens.length === 0
  if (!isBlank || !left.shown || !right.shown || left.shown.length > 0 === right.shown.length > 0) return []
  const [blank, covered] = left.shown.length > 0 ? [right, left] : [left, right]
  // its own document has no line between the blank cell and that text either
  if (blank.isOpen && covered.isRest) return []
  return [{ left: wholeSpan(left.shown), right: wholeSpan(right.shown) }]
}

const isOwnCell = ({ tokens, frame, node, isRest }: Cell) =>
  tokens.length > 0 || frame !== undefined || (node !== undefined && !isRest)

function describeRows({ left, right }: Counterparts, config: CompareConfig): Change[] {
  const places = [cellsOf(left), cellsOf(right)].map(withoutLabel)
  // cells that are merged in other rows, or in one document only, may be counted as more columns on one side
  const [a, b] = [() => true, ({ isRest }: Cell) => !isRest, isOwnCell]
    .map((counts) => places.map((cells) => cells.filter(counts)))
    .find(([a, b]) => a.length === b.length) ?? [[], []]
  const around = { left: tokensOf(left), right: tokensOf(right) }
  // in a workbook, merging cells only changes their looks
  const isInWorkbook = left[0].section !== undefined
  if (a.length === 0) {
    return byKind(findEdits(around.left, around.right), around, config, 'line_replace')
  }
  return a.flatMap((cell, column) => {
    const uncovered = isInWorkbook ? [] : findUncovered(cell, b[column])
    const edits = [...findEditsInCells(cell, b[column]), ...uncovered]
    const changes = byKind(edits, around, config, 'cells_change')
    return changes.map((change) => ({ ...change, cells: { left: cell, right: b[column] } }))
  })
}

function describeText({ left, right }: Counterparts, config: CompareConfig): Change[] {
  const allAre = (kind: Passage['kind']) => [...left, ...right].every((passage) => passage.kind === kind)
  const isContents = allAre('contents')
  // the dots before a page's number are text in a print, but the look of a tab in a Word document
  const readText = (passages: Passage[]) => {
    const tokens = tokensOf(passages)
    if (!isContents) return tokens
    // without them, the 3 of "Annex 3......12" and its page are still two numbers
    for (const [index, token] of tokens.entries()) token.spaceBefore ||= index > 0 && isFiller(tokens[index - 1])
    return tokens.filter((token) => !isFiller(token))
  }
  const around = { left: readText(left), right: readText(right) }
  const [a, b] = left[0].numbering && right[0].numbering ? [left[0].numbering, right[0].numbering] : [0, 0]
  const numbers = { left: { within: around.left, from: 0, to: a }, right: { within: around.right, from: 0, to: b } }
  const edits = findEdits(around.left.slice(a), around.right.slice(b))
  const isRenumbered = findEdits(spanTokens(numbers.left), spanTokens(numbers.right)).length > 0
  // only a Word document states its levels; a PDF's are guessed from its type sizes
  const haveLevels = [left, right].every(([{ node }]) => node !== undefined)
  const isRelevelled = haveLevels && allAre('title') && edits.length === 0 && left[0].level !== right[0].level

  if (isRelevelled && !config.ignore_catalog_level)
    return [asWhole('chars_change', around.left, around.right, 'document_catalog_level')]
  const renumbering = isRenumbered
    ? [{ type: 'chars_change', subType: 'chapter_numeral', edits: [numbers], around }]
    : []
  // a long remark behind a name replaces nothing
  const isRemark = edits.length === 1 && ['insert', 'delete'].includes(verbOf(edits, 0))
  const isReplaced =
    changedShare(edits, around) >= REPLACED.paragraph && !isRemark && !edits.some((edit) => subTypeOf(edit, config))
  const changes = isReplaced
    ? [asWhole('para_replace', around.left, around.right)]
    : [...renumbering, ...byKind(edits, around, config)]
  if (isContents) return changes.map((change) => ({ ...change, subType: 'document_catalog_page' }))
  if (!allAre('title')) return changes
  return changes.map((change) => ({ ...change, subType: change.subType ?? 'chapter_title_replace' }))
}

function describeOneSided({ left, right }: Counterparts, unpaired: ReadonlySet<Passage>): Change[] {
  const [verb, passage] = left.length > 0 ? ['delete', left[0]] : ['insert', right[0]]
  const change = (element: string, tokens: Token[], subType?: string) => [
    asWhole(`${element}_${verb}`, verb === 'delete' ? tokens : [], verb === 'insert' ? tokens : [], subType),
  ]
  const { table, tokens, kind } = passage
  if (table?.rows.every((row) => unpaired.has(row)))
    return table.rows[0] === passage ? change('table', tokensOf(table.rows)) : []
  if (kind === 'row') return change('line', tokens)
  if (kind === 'title') return change('para', tokens, `chapter_title_${verb}`)
  return change('para', tokens, kind === 'contents' ? 'document_catalog_page' : undefined)
}

/** What differs between counterparts. `unpaired` holds every passage that the other document lacks. */
export function describeChanges(pair: Counterparts, unpaired: ReadonlySet<Passage>, config: CompareConfig): Change[] {
  if (pair.left.length === 0 || pair.right.length === 0) return describeOneSided(pair, unpaired)
  const isInTable = [...pair.left, ...pair.right].some(({ kind }) => kind === 'row')
  return isInTable ? describeRows(pair, config) : describeText(pair, config)
}
