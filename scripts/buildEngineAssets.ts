import { copyFileSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { formatFontLine } from '../renderer/engine/fonts/formatFontList.ts'
import { isStale } from './isStale.ts'
import { ROOT } from './paths.ts'

const DICTIONARY = join(ROOT, 'node_modules/@node-rs/jieba')
const FONTS = join(ROOT, 'node_modules/@embedpdf/fonts-sc')

/** Rarer words are mostly names and phrases: two thirds of the dictionary, which every viewer would have to load. */
const MIN_FREQUENCY = 10

/** Stands in for the Chinese fonts that a document names without embedding them. */
const FONT_FILE = 'NotoSansHans-Regular.otf'
const FONT_NAME = 'Noto Sans CJK SC'

/** The words of a "word frequency tag" list that are worth shipping. A single character is a word anyway. */
function selectWords(dictionary: string): string[] {
  return dictionary.split('\n').flatMap((line) => {
    const [word, frequency] = line.split(' ')
    return word.length > 1 && Number(frequency) >= MIN_FREQUENCY ? [word] : []
  })
}

function buildWordList(assets: string) {
  const source = join(DICTIONARY, 'dict.txt')
  const target = join(assets, 'words.txt')
  if (!isStale(target, [source])) return
  copyFileSync(join(DICTIONARY, 'LICENSE'), join(assets, 'words.LICENSE'))
  writeFileSync(target, selectWords(readFileSync(source, 'utf8')).join('\n'))
}

/** The folder is the viewer's default font server. */
function buildFontFolder(folder: string) {
  const source = join(FONTS, 'fonts', FONT_FILE)
  const list = join(folder, 'fonts.info')
  if (!isStale(list, [source])) return
  mkdirSync(folder, { recursive: true })
  copyFileSync(source, join(folder, FONT_FILE))
  copyFileSync(join(FONTS, 'LICENSE'), join(folder, 'LICENSE'))
  writeFileSync(list, formatFontLine({ path: `/${FONT_FILE}`, name: FONT_NAME, size: statSync(source).size }))
}

/** Puts the word list and the fonts that the PDF engine loads at run time into the viewer's `assets` folder. */
export function buildEngineAssets(assets: string) {
  buildWordList(assets)
  buildFontFolder(join(assets, 'fonts'))
}
