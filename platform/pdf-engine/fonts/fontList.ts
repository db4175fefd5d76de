export interface ListedFont {
  /** The name under which the font's bytes are asked for. */
  path: string
  name: string
  /** The size of the file in bytes. */
  size: number
}

const FIELDS_AFTER_PATH = 7

/** The Windows character sets of Chinese, Japanese and Korean, each with what gives away a font made for it. */
const EAST_ASIAN_CHARSETS = new Map([
  [134, /SC\b|Hans\b|GB|Sim(Sun|Hei|Kai|Fang)|Song|Kai|Hei\b|YaHei|[宋黑楷]/],
  [136, /TC\b|Hant\b|Ming|JhengHei|[明體]/],
  [128, /JP\b|Mincho|MS ?P?Gothic|Meiryo/],
  [129, /KR\b|Batang|Gulim|Malgun/],
])
const SIMPLIFIED_CHINESE = 134

/**
 * The families that stand in for the usual Latin fonts. PDFium asks for Arial as Helvetica, and also for Helvetica where
 * a TrueType font lacks a letter; where a form field's font does, it asks without a name.
 */
const STAND_INS = [
  { family: 'Liberation Sans', names: /^(Helvetica|Arial|Calibri|$)/i },
  { family: 'Tinos', names: /^Times/i },
]

/** Reads lines of the form path:name:weight:slant:size:0:0:0. A path may hold colons itself. */
export function parseFontList(text: string): ListedFont[] {
  return text.split(/\r?\n/).flatMap((line) => {
    const fields = line.split(':')
    const [name, , , size] = fields.slice(-FIELDS_AFTER_PATH)
    const path = fields.slice(0, -FIELDS_AFTER_PATH).join(':')
    return path && name && Number(size) > 0 ? [{ path, name, size: Number(size) }] : []
  })
}

/**
 * The listed font to stand in for one that a document names. Without a match by name only East Asian text and the
 * usual Latin fonts get one, since the built-in fonts have no Cyrillic, Greek or rarer accented letters.
 * For the rest those do better: they adapt to the document's widths.
 */
export function pickFont(fonts: readonly ListedFont[], name: string, charset?: number): ListedFont | undefined {
  const named = fonts.find((font) => comparable(font.name) === comparable(name))
  if (named || charset === undefined) return named
  if (!EAST_ASIAN_CHARSETS.has(charset)) return pickStandIn(fonts, name)
  const madeFor = (set: number) => fonts.find((font) => EAST_ASIAN_CHARSETS.get(set)?.test(font.name))
  return madeFor(charset) ?? fonts.find((font) => /CJK|Fallback/.test(font.name)) ?? madeFor(SIMPLIFIED_CHINESE)
}

function pickStandIn(fonts: readonly ListedFont[], name: string): ListedFont | undefined {
  const family = STAND_INS.find(({ names }) => names.test(name))?.family
  const style = `${/bold/i.test(name) ? ' Bold' : ''}${/italic|oblique/i.test(name) ? ' Italic' : ''}`
  return family ? pickFont(fonts, family + style) : undefined
}

const comparable = (name: string) => name.toLowerCase().replace(/[\s,_-]|regular/g, '')
