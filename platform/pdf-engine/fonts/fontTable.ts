const COLLECTION = 0x74746366
/** How a font file begins: TrueType, "OTTO", "true", "ttcf". */
const SIGNATURES = [0x00010000, 0x4f54544f, 0x74727565, COLLECTION]
const HEADER_BYTES = 12
const ENTRY_BYTES = 16

/**
 * One table of a TrueType or OpenType file (of its first font, in a collection); for tag 0 the whole file. Nothing
 * when the table is missing or the bytes are no font, as the zeros of a failed download are not.
 */
export function fontTable(file: Uint8Array, tag: number): Uint8Array | undefined {
  const view = new DataView(file.buffer, file.byteOffset, file.length)
  const uint32 = (offset: number) => (offset + 4 <= file.length ? view.getUint32(offset) : 0)
  if (!SIGNATURES.includes(uint32(0))) return undefined
  if (tag === 0) return file

  const header = uint32(0) === COLLECTION ? uint32(HEADER_BYTES) : 0
  const tableCount = uint32(header + 4) >>> 16
  for (let index = 0; index < tableCount; index++) {
    const entry = header + HEADER_BYTES + index * ENTRY_BYTES
    if (uint32(entry) === tag) return file.subarray(uint32(entry + 8), uint32(entry + 8) + uint32(entry + 12))
  }
  return undefined
}
