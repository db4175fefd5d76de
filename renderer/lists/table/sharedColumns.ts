import { h } from 'vue'
import { t } from '@/base/i18n'
import { formatterTotalDiff } from '@/session/api/comparePredicates'
import { isEdition } from '@/session/edition'
import { customerTextPerimeter } from '@/session/perimeters'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import AnalysisDurationHeader from '../AnalysisDurationHeader.vue'
import { textColumn, timeColumn } from './basicColumns'
import DocumentNameCell from './DocumentNameCell.vue'
import type { ListColumn } from './ListColumn'

// The columns that the comparison list and its folder sub-lists have in common.

/** Four characters a line beside the icons. With more, the widest table would hide other columns in a window of 1280 pixels. */
const NAME_MIN_WIDTH = 140

type ReadText = (row: CompareRecord) => string | number | undefined

const isYardoPem = () => isEdition('YARDO-PEM')

export function idColumn(read: ReadText): ListColumn {
  return { ...textColumn(customerTextPerimeter.tableCellTitle().id, isYardoPem() ? 74 : 100, read), minWidth: 84 }
}

interface DocumentCell {
  side: 1 | 2
  pickable?: boolean
  hasIcon?: boolean
}

export function documentColumn(header: string, width: number, cell: DocumentCell): ListColumn {
  return {
    header,
    width: isYardoPem() ? 376 : width,
    minWidth: NAME_MIN_WIDTH,
    grows: true,
    wraps: true,
    cell: (row) => h(DocumentNameCell, { row, hasIcon: !isYardoPem(), ...cell }),
  }
}

export function totalDiffColumn(width: number): ListColumn {
  const sort = isYardoPem() ? undefined : { order_by: 'total_diff' }
  return { ...textColumn(t('差异总数'), width, formatterTotalDiff), minWidth: 100, align: 'right', sort }
}

export function departmentColumn(): ListColumn {
  return { ...textColumn(t('所属部门'), 120, (row) => row.display_department), minWidth: 90 }
}

/** When the comparison began, when it ended, and how long its analysis took. */
export function timeColumns(getParsingTime: ReadText): ListColumn[] {
  const titles = customerTextPerimeter.tableCellTitle()
  return [
    // without a field the server sorts by creation
    isYardoPem()
      ? { ...timeColumn(titles.created_utc, 'created_utc'), sort: {} }
      : timeColumn(titles.upload_at, 'upload_at'),
    timeColumn(t('分析完成时间'), 'finished_utc'),
    isYardoPem()
      ? textColumn(t('分析时长'), 90, getParsingTime)
      : { ...textColumn(() => h(AnalysisDurationHeader), 140, getParsingTime), minWidth: 100 },
  ]
}
