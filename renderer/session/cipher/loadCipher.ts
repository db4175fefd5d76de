import { env } from '@/base/env'
import { getPathname } from '../getPathname'
import { Crypt } from './Crypt'

type CipherClass = new (key: string) => Pick<Crypt, 'encrypt' | 'decrypt'>

/** The loader of the compiled cipher: its default export fetches the binary beside it and initialises it. */
interface CipherModule {
  default(): Promise<unknown>
  Crypt: CipherClass
}

let Cipher: CipherClass = Crypt

/**
 * Switches to the compiled cipher when the build names one: `APP_CIPHER_MODULE` is its loader's file name in
 * static/wasm. The script build reads and writes the same format, so a failure here goes unremarked.
 */
export async function loadCipher(): Promise<void> {
  const loader = env('APP_CIPHER_MODULE')
  if (!loader) return
  try {
    const address = new URL(`static/wasm/${loader}`, new URL(getPathname(), location.href))
    const compiled: CipherModule = await import(/* @vite-ignore */ address.href)
    await compiled.default()
    Cipher = compiled.Crypt ?? Crypt
  } catch {
    Cipher = Crypt
  }
}

/** A cipher of whichever build is loaded. */
export function createCipher(key: string): InstanceType<CipherClass> {
  return new Cipher(key)
}
