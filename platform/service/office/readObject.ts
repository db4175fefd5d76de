import { createHash } from 'node:crypto'
import { PICTURE_LABEL } from '../documents/Token'
import type { OfficeObject, OfficePicture, Run } from './OfficeDocument'
import type { OfficePackage, Relationship } from './OfficePackage'

/** What an object is called, by the type of its relationship. Other types are links, or settings of such objects. */
const LABELS = new Map([
  ['image', PICTURE_LABEL],
  ['chart', '[图表]'],
  ['chartEx', '[图表]'],
  ['diagramData', '[图示]'],
  ['oleObject', '[嵌入对象]'],
  ['package', '[嵌入对象]'],
  ['control', '[控件]'],
  ['customXml', '[墨迹]'],
  ['model3d', '[三维模型]'],
  ['aFChunk', '[嵌入文档]'],
  ['subDocument', '[嵌入文档]'],
])

/** What a browser can draw, by the first characters of the file: its name may promise more. */
const PICTURE_TYPES = new Map([
  ['\x89PNG', 'image/png'],
  ['\xff\xd8\xff', 'image/jpeg'],
  ['GIF8', 'image/gif'],
  ['BM', 'image/bmp'],
  ['RIFF', 'image/webp'],
])

/** The hashes of pictures that were met before: a logo may stand in every row of a table. */
const hashes = new WeakMap<Uint8Array, string>()

function hashOf(bytes: Uint8Array): string {
  const hash = hashes.get(bytes) ?? createHash('sha256').update(bytes).digest('hex')
  hashes.set(bytes, hash)
  return hash
}

function pictureTypeOf(bytes: Uint8Array): string | undefined {
  const start = Buffer.from(bytes.subarray(0, 4)).toString('latin1')
  return [...PICTURE_TYPES].find(([signature]) => start.startsWith(signature))?.[1]
}

/** The run that stands for what a relationship leads to, if that is content. Of a linked file only the address is known. */
export function readObject(
  parts: OfficePackage,
  relationship: Relationship,
  { isFloating, ...shown }: Omit<OfficePicture, 'type' | 'bytes'> & Pick<OfficeObject, 'isFloating'> = {},
): Run | undefined {
  const { type, target, isExternal } = relationship
  const text = LABELS.get(type)
  if (!text) return undefined
  const bytes = isExternal ? Buffer.from(target) : parts.bytes(target)
  const pictureType = isExternal ? undefined : pictureTypeOf(bytes)
  const picture = pictureType ? { type: pictureType, bytes, ...shown } : undefined
  // another part of the same picture says something else
  const cut = shown.cutOff?.map((share) => Math.round(100 * share)) ?? []
  const hash = cut.some((share) => share > 0) ? `${hashOf(bytes)} without ${cut.join(' ')}` : hashOf(bytes)
  return { text, format: {}, object: { hash, picture, isFloating } }
}
