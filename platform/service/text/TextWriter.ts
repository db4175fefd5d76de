import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { type PlacedChar, SOFT_HYPHEN, type Token } from '../documents/Token'
import { type DocumentText, PICTURE, type Stretch } from './DocumentText'

/** A blank is at least this many points wide, so that a box that is drawn over it finds it. */
const BLANK_WIDTH = 0.5

/** A character as it goes into the text; blanks have no token. */
export interface TextChar extends PlacedChar {
  token?: Token
}

/** A blank at the end of a character, or in the gap between two of a line. */
export function blankAfter(char: PlacedChar, text = ' ', next?: PlacedChar): TextChar {
  const [, top, right, bottom] = char.box
  if (next?.line !== char.line)
    return { page: char.page, line: char.line, text, box: [right - BLANK_WIDTH, top, right, bottom] }
  const [[x0, x1], [y0, y1]] = [0, 1].map((axis) => {
    const [end, start] = [Math.min(char.box[axis + 2], next.box[axis + 2]), Math.max(char.box[axis], next.box[axis])]
    const low = Math.min(end, start)
    return [low, Math.max(end, start, low + BLANK_WIDTH)]
  })
  return { page: char.page, line: char.line, text, box: [x0, y0, x1, y1] }
}

/** The tokens' characters with the blanks between them. */
export function spellOut(tokens: readonly Token[]): TextChar[] {
  const chars: TextChar[] = []
  for (const token of tokens) {
    const [before, first] = [chars.at(-1), token.chars.at(0)]
    if (token.spaceBefore && before && first) chars.push(blankAfter(before, ' ', first))
    for (const [index, { page, line, box, text }] of token.chars.entries()) {
      const breaksWord = text === '-' && token.text.includes(SOFT_HYPHEN) && token.chars[index + 1]?.line !== line
      chars.push({
        page,
        line,
        box,
        token,
        text: token.hash === undefined ? (breaksWord ? SOFT_HYPHEN : text) : PICTURE,
      })
    }
  }
  return chars
}

/** Puts a `DocumentText` together. */
export class TextWriter {
  readonly blocks: DocumentText['blocks'] = []
  /** The boxes of the characters written, by which the page's own characters are recognised. */
  readonly written = new Set<Box>()
  readonly #looks: DocumentText['looks'] = []
  readonly #places: number[] = []
  readonly #lineNumbers = new Map<LayoutLine, number>()
  #text = ''

  write(chars: readonly TextChar[]): Stretch {
    const from = this.#text.length
    for (const { text, box, line, token } of chars) {
      const number = this.#lineNumbers.get(line) ?? this.#lineNumbers.size
      this.#lineNumbers.set(line, number)
      if (token) this.written.add(box)
      if (token?.styles?.length || token?.hash !== undefined) {
        const { styles, hash } = token
        this.#looks.push({ from: this.#text.length, to: this.#text.length + text.length, styles, hash })
      }
      this.#text += text
      for (let unit = 0; unit < text.length; unit++) this.#places.push(...box, number * 4 + line.direction)
    }
    return { from, to: this.#text.length }
  }

  /** Ends a passage. The break belongs to no block. */
  breakLine(): void {
    this.#text += '\n'
    this.#places.push(0, 0, 0, 0, 0)
  }

  finish(): DocumentText {
    return { text: this.#text, blocks: this.blocks, looks: this.#looks, places: new Float32Array(this.#places) }
  }
}
