/** The function by which a page hands a message to the layer. The page's own scripts never see it. */
export const TO_MAIN = '__desktopToMain'
/** The function by which the layer hands a message to a page. */
export const TO_PAGE = '__desktopToPage'
/** The function by which the layer takes hold of a file that a page asks about. */
export const FILE_IN_QUESTION = '__desktopFileInQuestion'

/** Each that has an `id` is answered by a result with that id. */
export type PageMessage =
  | { kind: 'send'; channel: string; args: unknown[] }
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }
  | { kind: 'file-path'; id: number }

export type MainMessage =
  { kind: 'event'; channel: string; args: unknown[] } | { kind: 'result'; id: number; value?: unknown; error?: string }

/** As in Electron, plain data only: JSON would quietly drop a function, and make `{}` of a file or a signal. */
function canCross(value: unknown): boolean {
  return /^\[object (Undefined|Null|Boolean|Number|String|Array|Object)\]$/.test(Object.prototype.toString.call(value))
}

/** Messages as JSON that keeps bytes. Page and Node each bring their fastest Base64. */
export function createWire<Out, In>(toBase64: (bytes: Uint8Array) => string, fromBase64: (text: string) => Uint8Array) {
  return {
    encode: (message: Out): string =>
      JSON.stringify(message, (_, value: unknown) => {
        if (value instanceof ArrayBuffer) return { $bytes: toBase64(new Uint8Array(value)) }
        if (value instanceof Uint8Array) return { $bytes: toBase64(value) }
        if (!canCross(value)) throw new Error('An object could not be cloned.')
        return value
      }),
    decode: (text: string): In =>
      JSON.parse(text, (_, value) => (typeof value?.$bytes === 'string' ? fromBase64(value.$bytes) : value)),
  }
}
