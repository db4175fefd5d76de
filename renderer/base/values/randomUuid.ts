// `crypto.randomUUID` is missing on pages served over plain http, and a result needs one id per rectangle:
// a hundred thousand at a time. So they are written in batches and handed out as slices of one text.

const BATCH_SIZE = 1024
const LAYOUT = 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'
const DIGITS = '0123456789abcdef'

let batch = ''
let next = 0

/** A random UUID, version 4. */
export function randomUuid(): string {
  if (next === batch.length) {
    batch = writeBatch()
    next = 0
  }
  next += LAYOUT.length
  return batch.slice(next - LAYOUT.length, next)
}

function writeBatch(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(BATCH_SIZE * LAYOUT.length))
  for (let place = 0; place < LAYOUT.length; place++) {
    // the character at this place of every id, chosen by the four low bits of its random byte
    const choices = Uint8Array.from(DIGITS, (_, bits) => characterAt(place, bits).charCodeAt(0))
    for (let at = place; at < bytes.length; at += LAYOUT.length) bytes[at] = choices[bytes[at] & 0xf]
  }
  return new TextDecoder().decode(bytes)
}

function characterAt(place: number, bits: number): string {
  if (LAYOUT[place] === 'x') return DIGITS[bits]
  return LAYOUT[place] === 'y' ? DIGITS[0b1000 | (bits & 0b11)] : LAYOUT[place]
}
