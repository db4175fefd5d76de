/*
 * Keeps word dictionaries behind numeric handles, from loading to freeing, and splits or counts
 * text that it reads from the heap.
 */
import type { WordOperations } from '../EngineBindings'
import type { HandleTable } from '../HandleTable'
import type { Heap } from '../Heap'
import { countSentences } from './sentences'
import { WordDictionary } from './WordDictionary'

export function createWordOperations(heap: Heap, dictionaries: HandleTable<WordDictionary>): WordOperations {
  return {
    loadWordDictionary: (textPtr) => dictionaries.add(new WordDictionary(heap.text(textPtr))),
    freeWordDictionary: (dictionary) => dictionaries.delete(dictionary),
    segmentText(dictionary, textPtr, size, lengthCell) {
      const text = heap.text(textPtr, size)
      // Dictionary 0 means none, and the text goes back unchanged. Otherwise one space parts the
      // words, whatever white space stood there before.
      return heap.giveText(dictionary ? dictionaries.get(dictionary).segment(text).join(' ') : text, lengthCell)
    },
    countSentences: (textPtr) => countSentences(heap.text(textPtr)),
  }
}
