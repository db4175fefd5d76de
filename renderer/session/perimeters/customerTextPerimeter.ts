/*
 * Chooses the wording of titles and table columns by edition and feature switches, translating at
 * the call so that the texts follow the session.
 */
import { t } from '@/base/i18n'
import { isEdition } from '../edition'
import { featurePerimeter as feature } from './featurePerimeter'
import { platformPerimeter as platform } from './platformPerimeter'

/** Titles and column labels that some editions word their own way. */
export const customerTextPerimeter = {
  taskTitle: () => (isEdition('BEXIL') ? t('项目组任务') : t('流程对应项目')),

  // The first match wins: NEMBRA with `tasks` configured gets the title of task comparison,
  // although common comparison is on there too.
  projectTitle() {
    if (isEdition('BEXIL')) return t('个人任务')
    if (feature.enableTaskCompare()) return t('普通项目')
    if (feature.enableCommonCompare()) return t('私有文档')
    if (!platform.isCustomer() || isEdition('DARVOL') || feature.enableRepeatCheck()) return t('文档比对')
    return t('文档管理')
  },

  // A later spread overrides the default labels; spreading `false` adds nothing.
  tableCellTitle: () => ({
    id: t('比对ID'),
    name: t('比对名称'),
    nickname: t('所属用户'),
    username: t('账号'),
    created_utc: t('创建时间'),
    upload_at: t('上传时间'),
    ...(isEdition('YARDO-PEM') && { id: t('任务ID'), name: t('任务名称'), nickname: t('上传人') }),
    ...(isEdition('NEMBRA') && { nickname: t('用户姓名') }),
  }),
}
