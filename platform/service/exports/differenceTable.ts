import { readWholeResult } from '../storage/resultFiles'
import { describeDifference } from './describeDifference'
import { columnsOf, writeWorkbook } from './writeWorkbook'

interface DifferenceExport {
  path: string
  /** Those of the documents: whoever has only the table can't tell which one is the first. */
  names: string[]
  resultPath: string
}

/** Writes the differences in the stored result at `path` as a workbook, one row each. */
export async function differenceTable({ path, names, resultPath }: DifferenceExport): Promise<void> {
  const [left, right] = names.map((name, index) => `文档${index + 1}内容${name && `：${name}`}`)
  const columns = columnsOf({ 序号: 6, 差异类型: 16, 文档1页码: 11, [left]: 60, 文档2页码: 11, [right]: 60 })
  const result = readWholeResult(path)
  const rows = result.differences.map((record, index) => {
    const { kind, left, right } = describeDifference(result, record)
    const sides = [left, right].flatMap(({ places, text }) => [places.map(({ page }) => page + 1).join('、'), text])
    return [index + 1, kind, ...sides]
  })
  await writeWorkbook(resultPath, { columns, rows })
}
