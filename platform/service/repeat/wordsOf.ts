import { createRequire } from 'node:module'
import { Jieba } from '@node-rs/jieba'

let dictionary: Jieba | undefined

/** The words of a Chinese text with their kinds, by the dictionary alone. It is loaded when it is first asked. */
export function wordsOf(text: string) {
  dictionary ??= Jieba.withDict(createRequire(import.meta.url)('@node-rs/jieba/dict').dict)
  return dictionary.tag(text, false)
}
