import writeExcelFile from 'write-excel-file/node'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { describeDifference } from './describeDifference'

const COLUMNS = [
  { title: '序号', width: 6 },
  { title: '差异类型', width: 16 },
  { title: '文档1页码', width: 11 },
  { title: '文档1内容', width: 60 },
  { title: '文档2页码', width: 11 },
  { title: '文档2内容', width: 60 },
]

/** The differences as a workbook, one row each. */
export function differenceTable(result: ComparisonResult): Promise<Buffer> {
  const head = COLUMNS.map(({ title }) => ({ value: title, fontWeight: 'bold' as const }))
  const rows = result.differences.map((record, index) => {
    const { kind, left, right } = describeDifference(result, record)
    const sides = [left, right].flatMap(({ places, text }) => [places.map(({ page }) => page + 1).join('、'), text])
    return [index + 1, kind, ...sides].map((value) => ({ value, wrap: true }))
  })
  return writeExcelFile([head, ...rows], { columns: COLUMNS.map(({ width }) => ({ width })) }).toBuffer()
}
