import { isFolder } from './comparePredicates'

const EXCEL_EXTENSIONS = ['xlsx', 'xls', 'xlsm', 'xlsb', 'xltx', 'xltm']

/** What chooses a file's icon: "folder" for a folder comparison, else the extension in lower case. */
export function getFileIconSuffix(fileName?: string | null, compareInfo?: { type?: number }): string {
  if (!fileName) return ''
  if (compareInfo && isFolder(compareInfo)) return 'folder'
  return fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase()
}

export function isExcelFile(fileName?: string | null): boolean {
  return EXCEL_EXTENSIONS.includes(getFileIconSuffix(fileName))
}
