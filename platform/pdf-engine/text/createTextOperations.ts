/*
 * Answers calls whose arguments are plain numbers and flags: a handle picks the text or the
 * dictionary, and the model or the layout does the work. Ranges come back as integers in a cell
 * the caller names, text and boxes as bytes at the address `out`, and lists and styles through the
 * heap's give methods.
 */
import type { TextOperations } from '../EngineBindings'
import type { HandleTable } from '../HandleTable'
import type { Heap } from '../Heap'
import type { LayoutPage } from '../layout/LayoutPage'
import type { TextModel } from './TextModel'
import type { WordDictionary } from './WordDictionary'

/** A layout text page. */
export interface OpenText {
  model: TextModel
  layout: LayoutPage
}

export function createTextOperations(
  heap: Heap,
  texts: HandleTable<OpenText>,
  dictionaries: HandleTable<WordDictionary>,
): TextOperations {
  const modelOf = (text: number) => texts.get(text).model

  function getRects(text: number, index: number, count: number, out: number) {
    const entries = modelOf(text).slice(index, count)
    // `out` is a byte address and a box is four doubles of 8 bytes, so with `out` 800 the box at
    // position 2 fills the elements 108 to 111. Fewer than `count` boxes are written where the
    // range runs past the entries, hence the returned number.
    for (const [position, { box }] of entries.entries()) heap.HEAPF64.set(box, out / 8 + position * 4)
    return entries.length
  }

  return {
    getCharCount: (text) => modelOf(text).entries.length,
    getText(text, index, count, _unused, out, withNewline) {
      // `count` counts entries, not bytes: a Chinese character takes three bytes in UTF-8, and the
      // closing NUL one more.
      heap.HEAPU8.set(new TextEncoder().encode(`${modelOf(text).text(index, count, withNewline)}\0`), out)
    },
    getTextRects: getRects,
    getCharRects: getRects,
    getNearPoint: (text, x, y, xTolerance, yTolerance, cell) =>
      heap.setInts(cell, modelOf(text).nearPoint(x, y, xTolerance, yTolerance)),
    getRectRange: (text, cell, ...corners) => heap.setInts(cell, modelOf(text).rectRange(...corners)),
    getNeighbors(text, start, direction, countCell) {
      const indexes = modelOf(text).neighbors(start, direction)
      heap.setInts(countCell, [indexes.length])
      return heap.giveInts(indexes)
    },
    getSentenceRange: (text, start, cell) => heap.setInts(cell, modelOf(text).sentenceRange(start)),
    getBlockRange: (text, start, cell) => heap.setInts(cell, modelOf(text).blockRange(start)),
    getWordRange: (text, dictionary, start, reach, _unused, cell) =>
      heap.setInts(cell, modelOf(text).wordRange(start, dictionaries.get(dictionary), reach)),
    getCharStyle(_layoutDoc, text, index) {
      const { model, layout } = texts.get(text)
      // Spaces and breaks have the style of the character before them.
      const char = model.entries[index] && model.entries.findLast(({ source }, at) => at <= index && source >= 0)
      // An index without an entry gives 0, and so does one with no sourced character at or before
      // it.
      return char ? heap.giveJson(layout.styleOf(char)) : 0
    },
  }
}
