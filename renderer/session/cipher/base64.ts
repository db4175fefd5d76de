/** Throws when the text is not standard Base64. */
export function base64ToUint8Array(text: string): Uint8Array<ArrayBuffer> {
  // `atob` gives one character per byte, with codes from 0 to 255.
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

export function uint8ArrayToBase64(bytes: Uint8Array): string {
  // `Array.from` makes a plain array; `bytes.map` would turn the characters back into numbers.
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}
