import type { EachCharInfo } from '@viewer/core/pageText/charInfos'
import { getBoundingRect, type Rect } from '@viewer/core/viewerUtils'

export interface ParagraphLine {
  /** The page's indexes of the line's first and last character. */
  indexes: [first: number, last: number]
  text: string
  lineOutline: Rect
}

/** All but `lines` are absent for a paragraph without characters. */
export interface ParagraphLines {
  lines: ParagraphLine[]
  currentLine?: ParagraphLine
  preLine?: ParagraphLine
  nextLine?: ParagraphLine
  firstLine?: ParagraphLine
  lastLine?: ParagraphLine
}

type LineChar = Pick<EachCharInfo, 'index' | 'text' | 'rects' | 'isBreak'>

/** Parts a paragraph's characters into lines. The current line is the one that holds `index`, or else the first. */
export function groupParagraphLines(index: number, chars: readonly LineChar[]): ParagraphLines {
  const runs: LineChar[][] = [[]]
  for (const char of chars) {
    runs[runs.length - 1].push(char)
    if (char.isBreak) runs.push([])
  }
  const lines = runs.filter((run) => run.length).map(toLine)
  const holding = lines.findLastIndex(({ indexes: [first, last] }) => first <= index && index <= last)
  const current = Math.max(0, holding)
  return {
    lines,
    currentLine: lines[current],
    preLine: lines[current - 1],
    nextLine: lines[current + 1],
    firstLine: lines.at(0),
    lastLine: lines.at(-1),
  }
}

function toLine(chars: LineChar[]): ParagraphLine {
  return {
    indexes: [chars[0].index, chars[chars.length - 1].index],
    text: chars.map(({ text }) => text).join(''),
    lineOutline: getBoundingRect(chars.flatMap(({ rects }) => rects.slice(0, 1))),
  }
}
