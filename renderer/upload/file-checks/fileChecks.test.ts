import { expect, test } from 'vitest'
import { store } from '@/store/store'
import {
  checkExcelFileUpload,
  checkFileSizeValid,
  checkFileTypeValid,
  checkZIPSizeValid,
  convertPDFDateToStandardFormat,
  convertWordDateToStandardFormat,
  getFileTypeByName,
} from '.'

const MB = 1024 ** 2

test.each([
  ['a.PDF', 'pdf'],
  ['合同.v2.docx', 'docx'],
  ['A.TAR.GZ', 'tar.gz'],
  ['.pdf', ''],
  ['a..pdf', ''],
  ['a.b-c', ''],
])('%s has the type "%s"', (name, type) => {
  expect(getFileTypeByName(name)).toBe(type)
})

test('a type must be one of the configured ones as a whole', () => {
  store.commit('SET_CONFIG', { supported_file_types: '.pdf,.docx' })
  expect(checkFileTypeValid('docx')).toBe(true)
  expect(() => checkFileTypeValid('doc')).toThrow('仅支持 pdf、docx，其他格式文档无法上传')
  expect(() => checkFileTypeValid('', '.pdf,')).toThrow()
  expect(checkFileTypeValid('doc', '.doc')).toBe(true)
})

test('sizes: never empty, and up to exactly the limit', () => {
  store.commit('SET_CONFIG', { max_file_size_mb: 0, compressed_max_size_mb: 512 })
  expect(() => checkFileSizeValid(0)).toThrow('文件大小不能为0KB')
  expect(() => checkFileSizeValid(100 * MB)).not.toThrow()
  expect(() => checkFileSizeValid(100 * MB + 1)).toThrow('不能超过 100MB')
  expect(checkZIPSizeValid(512 * MB)).toBe(true)
  expect(() => checkZIPSizeValid(512 * MB + 1)).toThrow('不能超过 0.5GB')
})

test('workbooks go only with workbooks, where that is asked for', () => {
  const [xls, xlsx, pdf] = ['a.xls', 'b.XLSX', 'c.pdf'].map((name) => new File([], name))
  expect(checkExcelFileUpload([xls], xlsx, true)).toBe(true)
  expect(checkExcelFileUpload([], xlsx, true)).toBe(true)
  expect(checkExcelFileUpload([pdf], xlsx)).toBe(true)
  expect(() => checkExcelFileUpload([pdf], xlsx, true)).toThrow('Excel 对比文件类型必须相同')
  expect(() => checkExcelFileUpload([xls], pdf, true)).toThrow()
})

test.each([
  [convertPDFDateToStandardFormat, "D:20240305143007+08'00'", '2024-03-05 14:30:07'],
  [convertPDFDateToStandardFormat, 'D:2024', '2024-01-01 00:00:00'],
  [convertPDFDateToStandardFormat, 'yesterday', ''],
  [convertWordDateToStandardFormat, '2024-03-05T06:30:00+08:00', '2024-03-04 22:30:00'],
  [convertWordDateToStandardFormat, '2024-03-05T06:30:00', '2024-03-05 06:30:00'],
  [convertWordDateToStandardFormat, undefined, ''],
])('reads date %#', (convert, text, shown) => {
  expect(convert(text)).toBe(shown)
})
