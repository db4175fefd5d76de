/** The inflated engine module file at `address`, or nothing when the server does not have it. */
export async function fetchWasmBinary(address: string): Promise<Uint8Array | undefined> {
  const response = await fetch(address)
  if (!response.ok) return undefined
  const body = new Uint8Array(await response.arrayBuffer())
  // Some servers label a ".gz" file with its content encoding, and the browser has then inflated it.
  if (new TextDecoder().decode(body.subarray(0, 4)) === '\0asm') return body
  const format = body[0] === 0x1f && body[1] === 0x8b ? 'gzip' : 'deflate'
  const inflated = new Blob([body]).stream().pipeThrough(new DecompressionStream(format))
  return new Uint8Array(await new Response(inflated).arrayBuffer())
}
