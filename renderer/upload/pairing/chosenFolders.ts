import { uniqBy } from 'lodash-es'
import type { FolderSide } from './FolderSide'

/** A folder on this machine, as the user has chosen it. */
export interface ChosenFolder {
  folder: string
  /** Its documents, which know their `webkitRelativePath`. */
  files: File[]
  /** The paths of those that are laid out in columns. */
  columnPaths: string[]
}

/** 合同2 stands before 合同10, as in a file manager. */
export const { compare: compareNames } = new Intl.Collator('zh-CN', { numeric: true })

const bareName = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** macOS takes accents apart: é and ガ are two characters each there, and equal no name that was written elsewhere. */
export const pathOf = ({ webkitRelativePath }: File) => webkitRelativePath.normalize()

/** Paths inside the folder. Several that were dropped together keep their own names in them. */
function pathsInside(files: readonly File[]): string[] {
  const paths = files.map(pathOf)
  const tops = new Set(paths.map((path) => path.split('/')[0]))
  return tops.size > 1 ? paths : paths.map((path) => path.slice(path.indexOf('/') + 1))
}

/** Names that differ in capitals only are one to whoever reads them. */
const haveDoubles = (names: readonly string[]) => uniqBy(names, (name) => name.toLowerCase()).length < names.length

interface FolderDocument {
  /** What it goes by in this comparison. */
  name: string
  /** Tells it from every other document of its folder. */
  path: string
  file: File
}

/**
 * The documents of two folders in the order of their names. As soon as two in one folder share a name, all go by their
 * paths: it could not be told otherwise which of them is in which pair.
 */
export function listDocuments(folders: readonly ChosenFolder[]): FolderDocument[][] {
  const paths = folders.map(({ files }) => pathsInside(files))
  const bareNames = paths.map((side) => side.map(bareName))
  const names = bareNames.some(haveDoubles) ? paths : bareNames
  return folders.map(({ files }, side) =>
    files
      .map((file, index) => ({ name: names[side][index], path: pathOf(file), file }))
      .sort((a, b) => compareNames(a.name, b.name)),
  )
}

/** A copy of a file under another name. The desktop client still sends it from its place on disk. */
function renamed(file: File, name: string): File {
  const { type, lastModified } = file
  return Object.defineProperty(new File([file], name, { type, lastModified }), 'path', { value: file.path })
}

export function toFolderSides(folders: readonly ChosenFolder[]): FolderSide[] {
  return listDocuments(folders).map((documents, side) => {
    const { folder, columnPaths } = folders[side]
    return {
      folder,
      fileNameList: documents.map(({ name }) => name),
      fileList: documents.map(({ file, name }) => renamed(file, name)),
      columnFileList: documents.filter(({ path }) => columnPaths.includes(path)).map(({ name }) => name),
    }
  })
}
