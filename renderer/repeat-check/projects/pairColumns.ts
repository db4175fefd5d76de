import { h } from 'vue'
import { t } from '@/base/i18n'
import { operationColumn, textColumn, timeColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import { documentColumn } from '@/lists/table/sharedColumns'
import { isFinishedStatus } from '@/session/api/comparePredicates'
import type { SimilarityCompare } from '@/session/api/similarity'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import RepetitionRate from '../RepetitionRate.vue'
import PairStatus from './PairStatus.vue'
import RepeatCheckOprationButton from './RepeatCheckOprationButton.vue'
import { getStatusInfo } from './repeatCheckStatus'

function rateCell(pair: SimilarityCompare) {
  return h(RepetitionRate, {
    similarity: isFinishedStatus(pair) ? pair.similarity : null,
    threshold: pair.config?.similar_threshold,
    judged:
      typeof pair.config?.similar_threshold === 'number' && !featurePerimeter.enableBenchmarkFileAndHybridRepeatCheck(),
  })
}

export function pairColumns(): ListColumn<SimilarityCompare>[] {
  return [
    textColumn(t('查重ID'), 90, ({ id }) => id),
    documentColumn(t('文档1'), 200, { side: 1, hasIcon: true }),
    documentColumn(t('文档2'), 200, { side: 2, hasIcon: true }),
    {
      header: isEdition('RUMIK-VE') ? t('文本相似度') : t('重复率'),
      width: 124,
      sort: { order_by: 'similarity' },
      cell: rateCell,
    },
    timeColumn(t('更新时间'), 'updated_utc'),
    { header: t('任务状态'), width: 120, cell: (pair) => h(PairStatus, { status: getStatusInfo(pair) }) },
    operationColumn(230, (project) => h(RepeatCheckOprationButton, { project })),
  ]
}
