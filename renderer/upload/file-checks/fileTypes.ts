import { t } from '@/base/i18n'
import { store } from '@/store/store'

/** The extension as written; the empty text when the name has none. */
export function getFileSuffixByName(name: string): string {
  return /[^.]\.(\w+)$/.exec(name)?.[1] ?? ''
}

/** The extension in lower case. That of a gzip file includes the part before it: "tar.gz". */
export function getFileTypeByName(name: string): string {
  const type = getFileSuffixByName(name).toLowerCase()
  return type === 'gz' ? name.toLowerCase().split('.').slice(-2).join('.') : type
}

/** `typesText` is a list as the server configures it: ".pdf,.docx". */
export function commonCheckFile(type: string, typesText = ''): true {
  const types = typesText.split(',').map((extension) => extension.replace('.', ''))
  if (type && types.includes(type)) return true
  throw new Error(t('仅支持 {types}，其他格式文档无法上传', { types: types.join('、') }))
}

export function checkFileTypeValid(type: string, typesText?: string): true {
  return commonCheckFile(type, typesText || store.state.config.supported_file_types)
}

export function checkZIPTypeValid(type: string): true {
  return commonCheckFile(type, store.state.config.supported_compressed_file_types)
}

export function hasExcelType(name: string): boolean {
  return ['xls', 'xlsx'].includes(getFileTypeByName(name))
}

/** With `keepSameExcelType`, a workbook can only be compared with workbooks. */
export function checkExcelFileUpload(held: readonly File[], file: File, keepSameExcelType = false): true {
  const isMixed = held.some(({ name }) => hasExcelType(name) !== hasExcelType(file.name))
  if (keepSameExcelType && isMixed) throw new Error(t('Excel 对比文件类型必须相同'))
  return true
}
