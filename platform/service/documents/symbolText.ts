/** Symbol fonts put their signs here, at the code of the key that types them. */
const PRIVATE_BASE = 0xf000

const byCode = (keys: string, signs: string) =>
  new Map([...keys].map((key, index) => [key.charCodeAt(0), signs[index]]))

/** From 0x80 on Wingdings has these. */
const IN_CIRCLES = '⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿'
const THEIR_KEYS = Array.from(IN_CIRCLES, (_, index) => String.fromCharCode(0x80 + index)).join('')

/** By font: the likeliest one for a sign that has lost its font comes first. */
const SIGNS = new Map([
  [
    'wingdings',
    byCode(`JLlnoqruvwx\u009e\u009f¡§¨«²Øßàáâçèûüýþ${THEIR_KEYS}`, `☺☹●■□❑❒◆❖⬥☒·•○▪☐★⟡➢←→↑↓⬅➔✗✓☒☑${IN_CIRCLES}`),
  ],
  ['wingdings 2', byCode('OPQRST£', '✗✓☒☑☒☒☐')],
  [
    'symbol',
    byCode(
      'abcdefghijklmnopqrstuvwxyzDFGLPQSWY £¥¬®°±³´·¸¹»ÒÓÔÖå',
      'αβχδεφγηιϕκλμνοπθρστυϖωξψζΔΦΓΛΠΘΣΩΨ ≤∞←→°±≥×•÷≠≈®©™√∑',
    ),
  ],
])

/** The character that a symbol font draws for a code, where it is known. */
export function knownSymbol(font: string, code: number): string | undefined {
  return SIGNS.get(font.toLowerCase())?.get(code % PRIVATE_BASE)
}

/** What the symbol fonts draw for a code. */
export const symbolsOf = (code: number) => [...SIGNS.keys()].flatMap((font) => knownSymbol(font, code) ?? [])

/** The same, but an unknown sign is named, so that a reader sees that there is one and when it changes. */
export function symbolText(font: string, code: number): string {
  const hasFont = /symbol|dings/i.test(font)
  if (!hasFont && code < PRIVATE_BASE) return String.fromCharCode(code)
  // a bullet that was copied as text comes without its font
  const known = hasFont ? knownSymbol(font, code) : symbolsOf(code)[0]
  return known ?? `[${font} ${(code % PRIVATE_BASE).toString(16).toUpperCase()}]`
}

/** Of a font's name in a PDF: ABCDEF+Wingdings-Regular, Wingdings2, SymbolMT. */
const AROUND_NAME = /^.*\+|[- ]|(?:regular|mt)$/g

/** What a private code shows in a print, where its font is known or has the signs of them all. */
export function printedSymbol(printFont: string, code: number): string | undefined {
  const name = printFont.toLowerCase().replace(AROUND_NAME, '')
  const fonts = [...SIGNS.keys()].filter((font) => name === 'opensymbol' || font.replace(' ', '') === name)
  const signs = fonts.flatMap((font) => knownSymbol(font, code) ?? [])
  // an empty box of one font is the "≤" of another
  return signs.length === 1 ? signs[0] : undefined
}
