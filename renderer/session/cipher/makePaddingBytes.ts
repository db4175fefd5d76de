export const BLOCK_SIZE = 16

/** Fills short keys as well as bodies, so the server must use the same value. */
const FILL_BYTE = 0

/** The bytes (of a text: its UTF-8 bytes), filled at the end up to a whole number of cipher blocks. */
export function makePaddingBytes(content: Uint8Array | string): Uint8Array<ArrayBuffer> {
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
  const padded = new Uint8Array(Math.ceil(bytes.length / BLOCK_SIZE) * BLOCK_SIZE)
  padded.set(bytes)
  return padded.fill(FILL_BYTE, bytes.length)
}
