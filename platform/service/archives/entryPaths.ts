import { isUtf8 } from 'node:buffer'
import yauzl, { type Entry } from 'yauzl'
import { lengthFault } from '../base/Name'
import { Refusal } from '../documents/Refusal'

const UTF8_FLAG = 0x800
const FILE_KIND_BITS = 0o170000
const SYMBOLIC_LINK = 0o120000

/**
 * Whether the names that don't state their encoding are UTF-8, else they are as Chinese versions of Windows write them.
 * All are asked: the bytes of some Chinese names, such as 目录 and 图纸, allow both.
 */
export const areUtf8 = (entries: readonly Entry[]): boolean => entries.every(({ fileNameRaw }) => isUtf8(fileNameRaw))

function decodeName({ generalPurposeBitFlag, fileNameRaw, extraFields }: Entry, isUtf8Archive: boolean): string {
  // gives the name of the Unicode extra field, where there is one
  const name = yauzl.getFileNameLowLevel(UTF8_FLAG, fileNameRaw, extraFields, true)
  // another system may have added files; hardly a name reads as Chinese in UTF-8 by chance
  const isUtf8Name = isUtf8Archive || (isUtf8(fileNameRaw) && /\p{Script=Han}/u.test(name))
  const isUnicode = generalPurposeBitFlag & UTF8_FLAG || name !== fileNameRaw.toString() || isUtf8Name
  return isUnicode ? name : new TextDecoder('gb18030').decode(fileNameRaw)
}

/** The segments of a file's path. Nothing for a folder, a link or a hidden file. Refuses a path that leads outside. */
export function pathOf(entry: Entry, isUtf8Archive: boolean): string[] | undefined {
  // slashes are turned only after decoding: in GBK the second byte of a character may be that of "\"
  const path = decodeName(entry, isUtf8Archive).replaceAll('\\', '/')
  const fault = lengthFault(path)
  if (fault) throw new Refusal(`含有${fault}`)
  const segments = path.split('/').filter((segment) => segment !== '' && segment !== '.')
  if (/^(\/|[a-z]:\/)/i.test(path) || segments.includes('..')) throw new Refusal(`含有不安全的路径“${path}”`)
  const isLink = ((entry.externalFileAttributes >>> 16) & FILE_KIND_BITS) === SYMBOLIC_LINK
  const isHidden = segments.some((segment) => segment.startsWith('.') || segment === '__MACOSX')
  return segments.length === 0 || path.endsWith('/') || isLink || isHidden ? undefined : segments
}

/** The names that files go by: their paths, less a top folder that all of them lie in. */
export function namesOf(paths: readonly string[][]): string[] {
  const hasCommonTop = paths.every((path) => path.length > 1 && path[0] === paths[0][0])
  return paths.map((path) => path.slice(hasCommonTop ? 1 : 0).join('/'))
}
