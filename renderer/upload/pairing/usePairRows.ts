import { computed, shallowReactive } from 'vue'
import { t } from '@/base/i18n'
import { PARSE_TYPES } from '@/session/api/codes'
import { failureMessage } from '@/session/errors/failureMessage'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import type { ArchiveFile } from '@/session/protocol/CompareRecord'
import { checkFileTypeValid, getFileTypeByName, getMaxFileSize, hasExcelType } from '../file-checks'
import type { FolderSide, MatchList } from './FolderSide'
import {
  allowsParseMode,
  initialRows,
  isComplete,
  namesToOffer,
  type PairRow,
  SIDES,
  type Side,
  withDefaultParseMode,
} from './pairRows'

/** An entry of a row's drop-down. */
export interface RowChoice {
  value: string
  label: string
  disabled: boolean
  /** Why it cannot be chosen. */
  reason?: string
  isUnmatched?: boolean
}

/** Why an unpacked file cannot be compared, if so. A folder's files were checked when they were taken. */
function getDisabledText({ name, size }: ArchiveFile): string | undefined {
  if (size / 1024 ** 2 > getMaxFileSize()) return t('大于{size}M的文档无法上传', { size: getMaxFileSize() })
  try {
    checkFileTypeValid(getFileTypeByName(name))
    return undefined
  } catch (refusal) {
    return failureMessage(refusal)
  }
}

/** Whether a complete row cannot be compared: of two archives, this edition takes a workbook beside a workbook only. */
function isMixed(row: PairRow): boolean {
  return platformPerimeter.isZoltra() && isComplete(row) && hasExcelType(row[0]) !== hasExcelType(row[1])
}

/** The rows in which the documents of two sides are paired. Their number never changes. */
export function usePairRows(matchList: MatchList, sides: readonly FolderSide[], areArchives: boolean) {
  const names = sides.map(({ fileNameList }) => fileNameList)
  const reasons = sides.map(
    ({ fileDetailList = [] }) => new Map(fileDetailList.map((file) => [file.name, getDisabledText(file)])),
  )
  const proposed = initialRows(matchList, names, (name, side) => !reasons[side].get(name))
  const rows = shallowReactive(
    featurePerimeter.enableSelectParaseMode() ? proposed.map(withDefaultParseMode) : proposed,
  )

  const selectOptions = computed(() =>
    SIDES.map((side) => {
      const { free, taken } = namesToOffer(rows, matchList, names, side)
      return [...free, ...taken].map((name, position): RowChoice => {
        const reason = reasons[side].get(name)
        return {
          value: name,
          label: name,
          disabled: Boolean(reason),
          reason,
          isUnmatched: !reason && position < free.length,
        }
      })
    }),
  )

  function chooseFile(index: number, side: Side, name: string) {
    const [left, right] = rows[index]
    rows[index] = withDefaultParseMode(side === 0 ? [name, right] : [left, name])
  }

  function chooseParseMode(index: number, mode: string) {
    const [left, right] = rows[index]
    rows[index] = [left, right, mode]
  }

  const parseOptions = (row: PairRow): RowChoice[] =>
    Object.entries(PARSE_TYPES).map(([label, value]) => ({ label, value, disabled: !allowsParseMode(row, value) }))

  const isLeftOut = (row: PairRow) => areArchives && isMixed(row)
  const hasMatchedList = computed(() => rows.filter((row) => isComplete(row) && !isLeftOut(row)))
  return { rows, names, isLeftOut, hasMatchedList, selectOptions, parseOptions, chooseFile, chooseParseMode }
}
