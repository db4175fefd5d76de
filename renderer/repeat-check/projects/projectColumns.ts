import { ElCheckbox, ElTooltip } from 'element-plus'
import { compact } from 'lodash-es'
import { h, type VNodeChild } from 'vue'
import { t } from '@/base/i18n'
import TooltipOver from '@/base/notices/TooltipOver.vue'
import { operationColumn, textColumn, timeColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import { isTestEnv } from '@/session/api/outsideLinks'
import type { SimilarityProject } from '@/session/api/similarity'
import { isEdition } from '@/session/edition'
import { featurePerimeter, userPerimeter } from '@/session/perimeters'
import { describeProjectConfig, thresholdText } from './describeProjectConfig'
import ProjectStatus from './ProjectStatus.vue'
import RepeatCheckOprationButton from './RepeatCheckOprationButton.vue'
import { isProjectWaitUploadStatus } from './repeatCheckStatus'

type Column = ListColumn<SimilarityProject>

const asLines = (lines: readonly string[]) => lines.map((line) => h('div', line))

function withTooltip(lines: readonly string[], shown: VNodeChild) {
  return h(ElTooltip, { placement: 'top' }, { content: () => asLines(lines), default: () => h('div', [shown]) })
}

function ownerCell({ nickname = '', company }: SimilarityProject) {
  const lines = isEdition('ORBEL') && company ? [nickname, company] : [nickname]
  return withTooltip(lines, asLines(lines))
}

const countDocuments = (project: SimilarityProject) =>
  isProjectWaitUploadStatus(project) ? '-' : (project.meta?.file_names?.length ?? 0)

export function projectColumns(openUploadDialog: (project: SimilarityProject) => void): Column[] {
  const isRumikVe = isEdition('RUMIK-VE')
  return compact<Column>([
    { ...textColumn<SimilarityProject>(t('项目ID'), 100, ({ id }) => id), minWidth: 76 },
    {
      header: t('项目名称'),
      width: 160,
      minWidth: 120,
      grows: true,
      cell: ({ name }) => h(TooltipOver, { content: name, style: { fontWeight: 600 } }),
    },
    { header: t('文件份数'), width: 100, minWidth: 84, cell: countDocuments },
    userPerimeter.isAdmin() && { header: t('所属用户'), width: 140, minWidth: 100, wraps: true, cell: ownerCell },
    { header: isRumikVe ? t('相似度阈值') : t('重复率阈值'), width: 120, minWidth: 96, cell: thresholdText },
    isRumikVe &&
      isTestEnv() && {
        header: t('创建配置'),
        width: 100,
        minWidth: 84,
        cell: (project) => withTooltip(describeProjectConfig(project), t('查看配置')),
      },
    featurePerimeter.enableResultCompare() && {
      header: t('RS 版 Quenvar'),
      width: 130,
      cell: ({ config }) =>
        h(ElCheckbox, { modelValue: config?.cmp_config?.use_rs_quenvar === true, label: t('RS 版'), disabled: true }),
    },
    timeColumn(t('创建时间'), 'created_utc'),
    timeColumn(t('更新时间'), 'updated_utc'),
    // the Japanese texts are the longest
    { header: t('项目状态'), width: 124, wraps: true, cell: (project) => h(ProjectStatus, { project }) },
    operationColumn<SimilarityProject>(290, (project) =>
      h(RepeatCheckOprationButton, { project, onOpenUploadDialog: () => openUploadDialog(project) }),
    ),
  ])
}
