/** U+2E80 and up: the radicals that Unicode does not decompose, as the ideographs that look like them. */
const SUPPLEMENT = [
  ...'⺀厂乛乚乙亻冂𠘨刀刂卜㔾小小兀尣尢𡯂巳幺彑彐忄心扌攵⺚旡日月歺母民氵氺灬爫爫丬牛犭王𤴔目示礻𥫗糹纟罓罒㓁冗𦉫',
  ...'羊𦍌𦍋耂肀聿肉𦥑艹艹艹虎衤覀西见角𧢲讠贝𧾷车辶辶辶邑钅長镸长门𨸏阝雨青韦页风飞食𩙿飠饣𩠐马骨鬼鱼鸟卤麦黄黾斉齐歯齿竜龙龜亀龟',
]
const [FIRST, FIRST_KANGXI, LAST_KANGXI] = [0x2e80, 0x2f00, 0x2fd5]
/** U+2F3E decomposes to the traditional form, and U+3B35, which nobody writes, shares its glyph with the word for glue. */
const OTHERS: Partial<Record<string, string>> = { '\u2f3e': '户', '\u3b35': '胶' }

/**
 * A font often has one glyph for an ideograph and the radical of that shape. A program that saves a document again may
 * spell either: 方 as ⽅. Nobody writes radicals, so all are read as ideographs.
 */
export function toIdeograph(text: string): string {
  const code = text.charCodeAt(0)
  if (code < FIRST || code > 0x3b35) return text
  const other = OTHERS[text]
  if (other) return other
  if (code >= FIRST_KANGXI && code <= LAST_KANGXI) return text.normalize('NFKC')
  return SUPPLEMENT[code - FIRST] ?? text
}
