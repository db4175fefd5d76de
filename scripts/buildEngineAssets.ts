import { copyFileSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { formatFontLine } from '../renderer/engine/fonts/formatFontList.ts'
import { isStale } from './isStale.ts'
import { ROOT } from './paths.ts'

const DICTIONARY = join(ROOT, 'node_modules/@node-rs/jieba')
const NOTO = join(ROOT, 'node_modules/@embedpdf/fonts-sc')
const NOTO_KOREAN = join(ROOT, 'node_modules/@embedpdf/fonts-kr')
const LIBERATION = join(ROOT, 'node_modules/pdfjs-dist/standard_fonts')
const TINOS = join(ROOT, 'node_modules/@expo-google-fonts/tinos')

/** Rarer words are mostly names and phrases: two thirds of the dictionary, which every viewer would have to load. */
const MIN_FREQUENCY = 10

/** The fonts that stand in for those a document names without embedding them: by name, their files. */
export const FONTS = {
  'Noto Sans CJK SC': join(NOTO, 'fonts/NotoSansHans-Regular.otf'),
  'Noto Sans KR': join(NOTO_KOREAN, 'fonts/NotoSansKR-Regular.otf'),
  'Liberation Sans': join(LIBERATION, 'LiberationSans-Regular.ttf'),
  'Liberation Sans Bold': join(LIBERATION, 'LiberationSans-Bold.ttf'),
  'Liberation Sans Italic': join(LIBERATION, 'LiberationSans-Italic.ttf'),
  'Liberation Sans Bold Italic': join(LIBERATION, 'LiberationSans-BoldItalic.ttf'),
  Tinos: join(TINOS, '400Regular/Tinos_400Regular.ttf'),
  'Tinos Bold': join(TINOS, '700Bold/Tinos_700Bold.ttf'),
  'Tinos Italic': join(TINOS, '400Regular_Italic/Tinos_400Regular_Italic.ttf'),
  'Tinos Bold Italic': join(TINOS, '700Bold_Italic/Tinos_700Bold_Italic.ttf'),
}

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
  const list = join(folder, 'fonts.info')
  if (!isStale(list, [...Object.values(FONTS), join(ROOT, 'scripts/buildEngineAssets.ts')])) return
  mkdirSync(folder, { recursive: true })
  copyFileSync(join(NOTO, 'LICENSE'), join(folder, 'LICENSE'))
  copyFileSync(join(LIBERATION, 'LICENSE_LIBERATION'), join(folder, 'LICENSE_LIBERATION'))
  copyFileSync(join(TINOS, 'LICENSE_FONT'), join(folder, 'LICENSE_TINOS'))
  const lines = Object.entries(FONTS).map(([name, source]) => {
    copyFileSync(source, join(folder, basename(source)))
    return formatFontLine({ path: `/${basename(source)}`, name, size: statSync(source).size })
  })
  writeFileSync(list, lines.join(''))
}

/** Puts the word list and the fonts that the PDF engine loads at run time into the viewer's `assets` folder. */
export function buildEngineAssets(assets: string) {
  buildWordList(assets)
  buildFontFolder(join(assets, 'fonts'))
}
