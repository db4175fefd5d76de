/*
 * Gives each DiffStatus the text shown for it. Several statuses share one text, such as the
 * waiting ones and READY, so a status cannot be told from its text. The texts are fetched through
 * t once, as the module loads.
 */
import { t } from '@/base/i18n'
import type { TextTable } from './codes'
import { DiffStatus } from './DiffStatus'

export const DiffStatusText: TextTable = {
  [DiffStatus.CREATE]: t('排队中...'),
  [DiffStatus.COMPARING]: t('比对中'),
  [DiffStatus.SUCCESS]: t('比对结果'),
  [DiffStatus.FAIL]: t('比对失败'),
  [DiffStatus.REVIEW]: t('比对中'),
  [DiffStatus.WAIT_QUENVAR1]: t('排队中...'),
  [DiffStatus.WAIT_QUENVAR2]: t('排队中...'),
  [DiffStatus.WAIT_QUENVAR1_2]: t('排队中...'),
  [DiffStatus.WAIT_DOC2PDF1]: t('排队中...'),
  [DiffStatus.WAIT_DOC2PDF2]: t('排队中...'),
  [DiffStatus.WAIT_DOC2PDF1_2]: t('排队中...'),
  [DiffStatus.DONE_WITH_COMMENT]: t('比对结果'),
  [DiffStatus.WITH_COMMENT]: t('排队中...'),
  [DiffStatus.DELETE]: t('已删除'),
  [DiffStatus.READY]: t('排队中...'),
  [DiffStatus.AWAIT_UPLOAD]: t('等待上传'),
  [DiffStatus.AWAIT_MATCHED]: t('待匹配'),
  [DiffStatus.DIFF_RESULT_READY]: t('比对结果'),
}
