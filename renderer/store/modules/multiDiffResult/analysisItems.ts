import { randomUuid } from '@/base/values/randomUuid'
import type { AnalysisRecord } from '@/session/protocol/AnalysisRecord'
import type { WordingIgnoreRule } from '@/session/protocol/OtmCompareInfo'
import { DIFF_TYPE } from '@/store/differenceTypes'
import type { AnalysisItem } from '@/store/formatDiff'

/** Keeps the ids of findings apart from those of differences, with which they share a list. */
export const analysIdPrefix = 'analysis-'

export const toAnalysisId = (serverId: number | undefined) => `${analysIdPrefix}${serverId}`

export const toServerId = (analysisId: string) => Number(analysisId.split('-')[1])

/** The findings that no rule hides, with an id and a type. Older servers number none of them. */
export function toAnalysisItems(
  records: readonly AnalysisRecord[],
  rules: readonly WordingIgnoreRule[],
): AnalysisItem[] {
  const areNumbered = records.every((record) => 'analys_id' in record)
  return records
    .filter((record) => !rules.some((rule) => hides(rule, record)))
    .map((record) => ({
      ...record,
      id: areNumbered ? toAnalysisId(record.analys_id) : randomUuid(),
      type: record.task_type,
    }))
}

function hides({ sub_type, contents }: WordingIgnoreRule, record: AnalysisRecord): boolean {
  const [source, code] = sub_type.split('_')
  if (record.task_type !== DIFF_TYPE.FAULTY_WORDING || record.from !== source) return false
  if (code && Number(code) !== record.code) return false
  return record.text !== undefined && contents.includes(record.text.slice(record.start, record.end))
}
