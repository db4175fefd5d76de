const UNSPACED = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\u3000-\u303f\u30fc\uff00-\uffef]/u
const RIGHT_TO_LEFT = /[\p{sc=Arabic}\p{sc=Hebrew}]/u

/** Chinese and Japanese put no spaces between words, and may break a line anywhere. */
export const isUnspaced = (char: string) => char > '\u2e7f' && UNSPACED.test(char)
export const isRightToLeft = (char: string) => char > '\u058f' && RIGHT_TO_LEFT.test(char)
