import { posix } from 'node:path'
import { z } from 'zod'

/** In characters, as Windows counts them. Other systems allow no more. */
const MAX_NAME_LENGTH = 255

/** More than any system allows. */
const MAX_PATH_LENGTH = 4096

/** What a document, a folder or a comparison is to be called, or what is looked for in names. */
export const Name = z.string().max(MAX_PATH_LENGTH)

/** What is too long about a file's path, if so. */
export function lengthFault(path: string): string | undefined {
  if (path.length > MAX_PATH_LENGTH) return `超过 ${MAX_PATH_LENGTH} 个字符的路径`
  return posix.basename(path).length > MAX_NAME_LENGTH ? `超过 ${MAX_NAME_LENGTH} 个字符的文件名` : undefined
}
