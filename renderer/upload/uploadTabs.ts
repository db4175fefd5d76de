import { COMPARE_TYPE } from '@/session/api/codes'
import { isFileCompare, isFolderCompare } from '@/session/api/comparePredicates'
import { featurePerimeter } from '@/session/perimeters'
import { isWorkflowUpload, type UploadCompareInfo } from './UploadCompareInfo'

export type UploadTab = keyof typeof COMPARE_TYPE

/** The kinds of upload that this user may make here, in the order of their tabs. A waiting comparison takes its own only. */
export function uploadTabs(info: UploadCompareInfo): UploadTab[] {
  const isNew = Object.keys(info).every((key) => key === 'compareName')
  const isFolder = isFolderCompare(info.compareType)
  const isArchive = Boolean(info.is_compressed_folder)
  const shown = {
    FILE:
      isWorkflowUpload(info) || (featurePerimeter.enableFileCompare() && (isNew || isFileCompare(info.compareType))),
    FOLDER: isWorkflowUpload(info) || (featurePerimeter.enableFolderCompare() && (isNew || (isFolder && !isArchive))),
    ZIP: featurePerimeter.enableCompressPackageUpload() && (isNew || (isFolder && isArchive)),
  }
  return Object.values(COMPARE_TYPE).filter((tab) => shown[tab])
}
