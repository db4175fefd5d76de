import { t } from '@/base/i18n'
import { customerTextPerimeter, featurePerimeter, platformPerimeter, userPerimeter } from '@/session/perimeters'

export interface MenuEntry {
  path: string
  label: string
  /** Shown over a question mark before the label. */
  tip?: string
}

/** The main screens that the user may open, in the order of the menu. */
export function menuEntries(): MenuEntry[] {
  const feature = featurePerimeter
  const entries: [isShown: boolean, entry: MenuEntry][] = [
    [feature.enableTaskCompare(), { path: '/taskList', label: customerTextPerimeter.taskTitle() }],
    [feature.enableCompare(), { path: '/projectList', label: customerTextPerimeter.projectTitle() }],
    [feature.enableCommonCompare(), { path: '/commonProjectList', label: t('公共文档') }],
    [feature.enableMultiDocumentCompare(), { path: '/multiProject/list', label: t('多文档比对') }],
    [feature.enableUserFileManagement(), { path: '/userFile', label: t('文档管理'), tip: '个人书架' }],
    [feature.enableRepeatCheckTab(), { path: '/repeatCheck', label: t('文档查重') }],
    [feature.enableCompanyAbbreviation(), { path: '/companyAbbreviation', label: t('公司简称') }],
    [feature.showCompareManagement(), { path: '/compareManagement', label: t('任务管理') }],
    [feature.enableTestDatasets(), { path: '/testDatasets', label: t('测试集') }],
    [feature.enableDemoResult(), { path: '/diffResultDemoTab', label: t('Demo示例') }],
    [feature.enableSambroUserManagement(), { path: '/sambroUserManagement', label: t('二维码登录用户管理') }],
    [feature.enableUserManagement(), { path: '/userManagement', label: t('用户管理') }],
    [feature.enableDashboard(), { path: '/dashboard', label: t('数据统计') }],
    [platformPerimeter.isFarnek(), { path: '/feedback', label: userPerimeter.isAdmin() ? '用户反馈' : '我要反馈' }],
  ]
  return entries.filter(([isShown]) => isShown).map(([, entry]) => entry)
}
