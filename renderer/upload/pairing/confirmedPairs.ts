import { PARSE_TYPES } from '@/session/api/codes'
import { createCompareFolderByTaskId, createCompareFolderTask } from '@/session/api/compares'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { offersLayoutChoices } from '../offersLayoutChoices'
import { pairUpload } from '../pairUpload'
import { isWorkflowUpload, type UploadCompareInfo } from '../UploadCompareInfo'
import { createFileEntry } from '../UploadFileEntry'
import type { FilePairEntry, FolderSide } from './FolderSide'
import { type PairRow, SIDES } from './pairRows'

function named<Item extends { name: string }>(files: readonly Item[] | undefined, name: string): Item {
  const file = files?.find((candidate) => candidate.name === name)
  if (!file) throw new Error(`${name} is not among the documents`)
  return file
}

const isHtmlCompare = ([, , mode]: PairRow) => mode === PARSE_TYPES.aspose

/** The complete rows of two archives, as the server knows their files. */
export function toFilePairEntries(rows: readonly PairRow[], sides: readonly FolderSide[]): FilePairEntry[] {
  return rows.map((row) => {
    const [left, right] = SIDES.map((side) => named(sides[side].fileDetailList, row[side]))
    return {
      file1_checksum: left.checksum,
      file1_name: left.name,
      file1_path: left.export_file,
      file1_size: left.size,
      file2_checksum: right.checksum,
      file2_name: right.name,
      file2_path: right.export_file,
      file2_size: right.size,
      is_html_compare: isHtmlCompare(row),
    }
  })
}

/** The folder comparison that awaits the pairs, else a new one. */
export async function obtainFolderId(info: UploadCompareInfo, [left, right]: readonly FolderSide[]): Promise<number> {
  const { compareId = 0, compareName: name } = info
  if (compareId <= 0) {
    return (await createCompareFolderTask({ folder1: left.folder, folder2: right.folder, ...(name && { name }) })).data
      .id
  }
  if (isWorkflowUpload(info)) {
    await createCompareFolderByTaskId(compareId, { folder1_name: left.folder, folder2_name: right.folder })
  }
  return compareId
}

/** The complete rows of two folders, as uploads into the folder comparison `parent`. */
export function toFolderUploads(
  rows: readonly PairRow[],
  sides: readonly FolderSide[],
  options: CompareConfig,
  parent: number,
): UploadItem[] {
  return rows.map((row) => {
    const [left, right] = SIDES.map((side) => createFileEntry(named(sides[side].fileList, row[side])))
    const [file1, file2] = SIDES.map((side): CompareConfig['file1'] => ({
      column: sides[side].columnFileList?.includes(row[side]) ? 1 : 0,
    }))
    const config = {
      ...options,
      ...(offersLayoutChoices() && { file1, file2 }),
      ...(featurePerimeter.enableSelectParaseMode() && { is_html_compare: isHtmlCompare(row) }),
    }
    return pairUpload({ left, right }, config, { parent })
  })
}
