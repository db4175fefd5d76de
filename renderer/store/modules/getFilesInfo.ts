import type { CompareInfo, FileInfo } from '@/session/protocol/CompareInfo'

export type FilesInfo = Record<number, FileInfo>

/** Both files by id. A file compared with itself stands once, as the second. */
export function getFilesInfo(info: CompareInfo): FilesInfo {
  const files = (['file1', 'file2'] as const).map((file) => ({
    id: info[`${file}_id`],
    name: info[`${file}_name`],
    pageInfo: info[`${file}_page_info`],
    rangeInfo: info[`${file}_range_info`],
  }))
  return Object.fromEntries(files.map((file) => [file.id, file]))
}
