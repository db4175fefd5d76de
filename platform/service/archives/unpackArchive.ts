import { createHash, randomUUID } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { join, posix } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { crc32 } from 'node:zlib'
import { sumBy } from 'lodash-es'
import yauzl, { type Entry, type ZipFile } from 'yauzl'
import type { ArchiveFile } from '@/session/protocol/CompareRecord'
import { numberEqualNames } from '../base/numberEqualNames'
import { Refusal } from '../documents/Refusal'
import { areUtf8, namesOf, pathOf } from './entryPaths'

const MB = 1024 ** 2
const MAX_ENTRIES = 10_000

export interface ArchiveLimits {
  supported_file_types: string
  folder_file_limit: number
  compressed_max_size_mb: number
  compressed_file_max_size_mb: number
}

interface ListedFile {
  name: string
  entry: Entry
}

const isSystemError = (error: unknown) => error instanceof Error && 'syscall' in error

/** Makes errors refusals: what the reader finds wrong is the archive's fault. A full disk is not and stays an error. */
function refuseAs(reason: string) {
  return (error: unknown): never => {
    throw error instanceof Refusal || isSystemError(error) ? error : new Refusal(reason)
  }
}

async function listFiles(zip: ZipFile): Promise<ListedFile[]> {
  if (zip.entryCount > MAX_ENTRIES) throw new Refusal(`条目超过 ${MAX_ENTRIES} 个`)
  const entries: Entry[] = []
  for await (const entry of zip.eachEntry()) {
    if (entry.isEncrypted()) throw new Refusal('已加密，请去掉密码后重新上传')
    entries.push(entry)
  }
  const isUtf8Archive = areUtf8(entries)
  const files = entries.flatMap((entry) => {
    const path = pathOf(entry, isUtf8Archive)
    return path ? { path, entry } : []
  })
  const names = numberEqualNames(namesOf(files.map(({ path }) => path)))
  return files.map(({ entry }, index) => ({ name: names[index], entry }))
}

/** The files to unpack, going by the sizes that they declare. */
function chooseDocuments(files: readonly ListedFile[], limits: ArchiveLimits): ListedFile[] {
  const types = limits.supported_file_types.split(',')
  const documents = files.filter(
    ({ name, entry }) =>
      types.includes(posix.extname(name).toLowerCase()) &&
      entry.uncompressedSize <= limits.compressed_file_max_size_mb * MB,
  )
  if (documents.length === 0) throw new Refusal('没有可比对的文档')
  if (documents.length > limits.folder_file_limit) throw new Refusal(`文档超过 ${limits.folder_file_limit} 份`)
  if (sumBy(documents, ({ entry }) => entry.uncompressedSize) > limits.compressed_max_size_mb * MB) {
    throw new Refusal(`解压后超过 ${limits.compressed_max_size_mb}MB`)
  }
  return documents
}

/** Streams one file to `path` and gives its checksum. */
async function unpackFile(zip: ZipFile, { name, entry }: ListedFile, path: string): Promise<string> {
  const hash = createHash('sha256')
  async function* checked(chunks: AsyncIterable<Buffer>) {
    let length = 0
    let crc = 0
    for await (const chunk of chunks) {
      length += chunk.length
      if (length > entry.uncompressedSize) throw new Refusal(`“${name}”比它声明的更大`)
      crc = crc32(chunk, crc)
      hash.update(chunk)
      yield chunk
    }
    if (length < entry.uncompressedSize || crc !== entry.crc32) throw new Refusal(`“${name}”已损坏`)
  }
  await pipeline(await zip.openReadStreamPromise(entry), checked, createWriteStream(path, { flush: true }))
  return hash.digest('hex')
}

/**
 * Lists a ZIP archive's files and unpacks the documents among them into `folder`, each under its `export_file`, a name
 * of our own. Rejects with a `Refusal` that gives the reason; what was unpacked until then is the caller's to remove.
 */
export async function unpackArchive(path: string, folder: string, limits: ArchiveLimits): Promise<ArchiveFile[]> {
  // lengths are checked while unpacking, where the file's name is known
  const zip = await yauzl
    .openPromise(path, { decodeStrings: false, autoClose: false, validateEntrySizes: false })
    .catch(refuseAs('不是有效的 ZIP 文件'))
  try {
    const files = await listFiles(zip).catch(refuseAs('目录已损坏'))
    const documents = new Set(chooseDocuments(files, limits))
    const listed: ArchiveFile[] = []
    for (const file of files) {
      const export_file = documents.has(file) ? randomUUID() : undefined
      const checksum = export_file
        ? await unpackFile(zip, file, join(folder, export_file)).catch(
            refuseAs(`“${file.name}”已损坏或压缩方式不受支持`),
          )
        : ''
      listed.push({ name: file.name, size: file.entry.uncompressedSize, checksum, export_file })
    }
    return listed
  } finally {
    zip.close()
  }
}
