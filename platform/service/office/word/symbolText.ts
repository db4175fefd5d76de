/** Symbol fonts put their signs here, at the code of the key that types them. */
const PRIVATE_BASE = 0xf000

const byCode = (keys: string, signs: string) =>
  new Map([...keys].map((key, index) => [key.charCodeAt(0), signs[index]]))

const SIGNS = new Map([
  [
    'symbol',
    byCode(
      'abcdefghijklmnopqrstuvwxyzDFGLPQSWY £¥¬®°±³´·¸¹»ÒÓÔÖå',
      'αβχδεφγηιϕκλμνοπθρστυϖωξψζΔΦΓΛΠΘΣΩΨ ≤∞←→°±≥×•÷≠≈®©™√∑',
    ),
  ],
  ['wingdings', byCode('lnoqruvx§¨Øàèûüýþ', '●■□❑❒◆❖☒▪☐➢→➔✗✓☒☑')],
  ['wingdings 2', byCode('OPQRST£', '✗✓☒☑☒☒☐')],
])

/** The character that a symbol font draws for a code, where it is known. */
export function knownSymbol(font: string, code: number): string | undefined {
  return SIGNS.get(font.toLowerCase())?.get(code % PRIVATE_BASE)
}

/** The same, but an unknown sign is named, so that a reader sees that there is one and when it changes. */
export function symbolText(font: string, code: number): string {
  const isSymbolFont = code >= PRIVATE_BASE || /symbol|dings/i.test(font)
  if (!isSymbolFont) return String.fromCharCode(code)
  return knownSymbol(font, code) ?? `[${font} ${(code % PRIVATE_BASE).toString(16).toUpperCase()}]`
}
