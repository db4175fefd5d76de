import { readWholeResult } from '../storage/resultFiles'
import { describeDifference } from './describeDifference'
import { columnsOf, writeWorkbook } from './writeWorkbook'

const COLUMNS = columnsOf({ 序号: 6, 差异类型: 16, 文档1页码: 11, 文档1内容: 60, 文档2页码: 11, 文档2内容: 60 })

/** Writes the differences in the stored result at `path` as a workbook, one row each. */
export async function differenceTable({ path, resultPath }: { path: string; resultPath: string }): Promise<void> {
  const result = readWholeResult(path)
  const rows = result.differences.map((record, index) => {
    const { kind, left, right } = describeDifference(result, record)
    const sides = [left, right].flatMap(({ places, text }) => [places.map(({ page }) => page + 1).join('、'), text])
    return [index + 1, kind, ...sides]
  })
  await writeWorkbook(resultPath, { columns: COLUMNS, rows })
}
