/** What PDFDocEncoding has at 0x80 to 0xa0; the rest is Latin-1. */
const DOC_ENCODING = '•†‡…—–ƒ⁄‹›−‰„“”‘’‚™ﬁﬂŁŒŠŸŽıłœšž\ufffd€'

/** The text of a PDF string. */
export function decodeText(bytes: number[]): string {
  const marks = { 'utf-16be': [0xfe, 0xff], 'utf-16le': [0xff, 0xfe], 'utf-8': [0xef, 0xbb, 0xbf] }
  const marked = Object.entries(marks).find(([, mark]) => mark.every((byte, index) => bytes[index] === byte))
  if (marked) return new TextDecoder(marked[0]).decode(Uint8Array.from(bytes))
  return bytes.map((byte) => DOC_ENCODING[byte - 0x80] ?? String.fromCharCode(byte)).join('')
}
