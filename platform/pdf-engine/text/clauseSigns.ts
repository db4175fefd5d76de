/**
 * What numbers a clause and what ends a sentence. Three places ask how a text is built, each with a pattern of its own:
 * a number that hangs beside its paragraph (`joinNumberings`), a line that may begin one (`splitParagraphs`), and the
 * level of a title (`classifyPassage`). The words of their patterns stand here.
 */
export const CHINESE_ORDINAL = '[一二三四五六七八九十]+'

/** "第三条", however its number is written. */
export const NAMED_CLAUSE = '第.{1,6}[章节条款]'

/** What stands behind a clause's number: "3.", "三、", "a)". */
export const AFTER_NUMBER = '[.．、)）]'

/** The signs that begin an item of a list. */
export const BULLETS = '•●■◆'

/** At the end of a line: a sentence or a clause ends with it, within quotation marks or brackets, too. */
export const SENTENCE_END = /[。！？；：.!?;:][”’"'）)]?$/
