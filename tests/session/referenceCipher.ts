import { createCipheriv, createDecipheriv } from 'node:crypto'
import { deflateSync, inflateSync } from 'node:zlib'

// The server's side of the body cipher on Node's own AES and zlib, sharing no code with the client's.

function keys(key: string): [Buffer, Buffer] {
  const block = (text: string) => Buffer.concat([Buffer.from(text)], 16)
  return [block(key), block([...key].reverse().join(''))]
}

export function encipher(text: string, key: string, compress = deflateSync): Buffer {
  const compressed = compress(text)
  const fill = 15 - (compressed.length % 16)
  const plain = Buffer.concat([Buffer.from(fill.toString(16)), compressed, Buffer.alloc(fill, 0xee)])
  return createCipheriv('aes-128-cbc', ...keys(key))
    .setAutoPadding(false)
    .update(plain)
}

export function decipher(bytes: Uint8Array, key: string): string {
  const plain = createDecipheriv('aes-128-cbc', ...keys(key))
    .setAutoPadding(false)
    .update(bytes)
  const fill = '0123456789abcdef'.indexOf(String.fromCharCode(plain[0]))
  const stream = plain.subarray(1, plain.length - fill)
  const text = inflateSync(stream).toString()
  if (plain.subarray(plain.length - fill).some(Boolean)) throw new Error('The fill count reaches into the stream')
  return text
}
