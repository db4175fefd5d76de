import { posix } from 'node:path'
import { crc32 } from 'node:zlib'
import { DOMParser, type Element } from '@xmldom/xmldom'
import { unzipSync } from 'fflate'
import { Refusal } from '../documents/Refusal'
import { attributeOf, childrenOf } from './xmlElements'

const MOST_UNPACKED_MB = 500
const ZIP_SIGNATURE = Buffer.from('PK')
/** How each entry of a zip's directory begins, and where in it the checksum stands. */
const DIRECTORY_ENTRY = Buffer.from('504b0102', 'hex')
const CHECKSUM_OFFSET = 16
/** Files with a password come in this older container, as do the formats from before 2007. */
const COMPOUND_SIGNATURE = Buffer.from('d0cf11e0', 'hex')
const ENCRYPTED_STREAM = Buffer.from('EncryptedPackage', 'utf16le')

/** Why a file is not read, as the rest of a sentence that begins with its name. */
class Unreadable extends Error {}

const wrongContent = () => new Unreadable('的内容与扩展名不符，无法打开')

export interface Relationship {
  /** The last word of its type: "header", "image", "chart". */
  type: string
  /** The path of a part, or an address outside the file. */
  target: string
  isExternal: boolean
}

function unpack(bytes: Uint8Array): Record<string, Uint8Array> {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const beginsWith = (signature: Buffer) => file.subarray(0, signature.length).equals(signature)
  if (beginsWith(COMPOUND_SIGNATURE) && file.includes(ENCRYPTED_STREAM)) throw new Unreadable('有密码保护，无法打开')
  if (!beginsWith(ZIP_SIGNATURE)) throw wrongContent()

  // No entry is given more room than it declares, so the declared sizes bound the memory.
  let size = 0
  unzipSync(bytes, {
    filter(entry) {
      size += Math.max(entry.originalSize, entry.size)
      return false
    },
  })
  if (size > MOST_UNPACKED_MB * 1024 ** 2) throw new Unreadable(`解压后超过 ${MOST_UNPACKED_MB} MB，无法比对`)
  const entries = unzipSync(bytes, { filter: ({ name }) => !name.endsWith('/') })
  const checksums = listedChecksums(file)
  if (!Object.values(entries).every((entry) => checksums.has(crc32(entry)))) throw new Error('Wrong checksum')
  return entries
}

/** The checksums that a zip lists. The library checks none, and a damaged byte may well unpack to another digit. */
function listedChecksums(file: Buffer): Set<number> {
  const checksums = new Set<number>()
  for (let at = file.indexOf(DIRECTORY_ENTRY); at >= 0; at = file.indexOf(DIRECTORY_ENTRY, at + 1)) {
    checksums.add(file.readUInt32LE(at + CHECKSUM_OFFSET))
  }
  return checksums
}

/** Throws at anything that is not well-formed. Entities that the file declares itself are never resolved. */
export function parseXml(text: string): Element {
  const parser = new DOMParser({
    locator: false,
    onError(level, message) {
      if (level !== 'warning') throw new Error(message)
    },
  })
  const root = parser.parseFromString(text, 'text/xml').documentElement
  if (!root) throw new Error('No root element')
  return root
}

/** The parts of a Word or Excel file. Asking for one that is missing or malformed throws. */
export class OfficePackage {
  readonly entries: Readonly<Record<string, Uint8Array>>
  /** The entries' names by path, since paths are the same in any letter case, and with either kind of slash. */
  readonly #entryNames: Map<string, string>
  readonly #relationships = new Map<string, Map<string, Relationship>>()

  constructor(bytes: Uint8Array) {
    this.entries = unpack(bytes)
    this.#entryNames = new Map(
      Object.keys(this.entries).map((name) => [name.replaceAll('\\', '/').toLowerCase(), name]),
    )
  }

  entryName(path: string): string {
    const name = this.#entryNames.get(path.toLowerCase()) ?? this.#entryNames.get(decodeURI(path).toLowerCase())
    if (name === undefined) throw new Error(`No part ${path}`)
    return name
  }

  bytes(path: string): Uint8Array {
    return this.entries[this.entryName(path)]
  }

  text(path: string): string {
    const bytes = this.bytes(path)
    const encoding = { 255: 'utf-16le', 254: 'utf-16be' }[bytes[0]] ?? 'utf-8'
    return new TextDecoder(encoding, { fatal: true }).decode(bytes)
  }

  xml(path: string): Element {
    return parseXml(this.text(path))
  }

  /** The part that holds the document or the workbook, which `rootName` tells apart. */
  mainPart(rootName: string): { path: string; root: Element } {
    if (!this.#entryNames.has('[content_types].xml')) throw wrongContent()
    const [path] = this.related('', 'officeDocument')
    if (!path) throw new Error('No main part')
    const root = this.xml(path)
    if (root.localName !== rootName) throw wrongContent()
    return { path, root }
  }

  /** What a part refers to, by id. The empty path stands for the file itself. */
  relationships(path: string): ReadonlyMap<string, Relationship> {
    const relationships = this.#relationships.get(path) ?? this.#readRelationships(path)
    this.#relationships.set(path, relationships)
    return relationships
  }

  relationship(path: string, id: string): Relationship {
    const relationship = this.relationships(path).get(id)
    if (!relationship) throw new Error(`No relationship ${id} of ${path}`)
    return relationship
  }

  /** The paths of the parts of one type that a part refers to. */
  related(path: string, type: string): string[] {
    const own = [...this.relationships(path).values()].filter((each) => each.type === type && !each.isExternal)
    return own.map(({ target }) => target)
  }

  relatedXml(path: string, type: string): Element | undefined {
    const [target] = this.related(path, type)
    return target === undefined ? undefined : this.xml(target)
  }

  #readRelationships(path: string): Map<string, Relationship> {
    const { dir, base } = posix.parse(path)
    const listPath = posix.join(dir, '_rels', `${base}.rels`)
    const list = this.#entryNames.has(listPath.toLowerCase()) ? childrenOf(this.xml(listPath)) : []
    return new Map(
      list.map((element) => {
        const [id = '', type = '', target = ''] = ['Id', 'Type', 'Target'].map((name) => attributeOf(element, name))
        const isExternal = attributeOf(element, 'TargetMode') === 'External'
        const resolved = isExternal ? target : posix.resolve('/', dir, target).slice(1)
        return [id, { type: posix.basename(type), target: resolved, isExternal }]
      }),
    )
  }
}

/** Opens a file and reads it. Whatever goes wrong becomes a sentence for the user that names the file. */
export function readPackage<Content>(
  bytes: Uint8Array,
  name: string,
  read: (parts: OfficePackage) => Content,
): Content {
  try {
    return read(new OfficePackage(bytes))
  } catch (cause) {
    throw new Refusal(`“${name}”${cause instanceof Unreadable ? cause.message : '已损坏，无法打开'}`, { cause })
  }
}
