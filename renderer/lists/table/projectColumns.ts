import { ElCheckbox } from 'element-plus'
import { compact } from 'lodash-es'
import { h } from 'vue'
import { t } from '@/base/i18n'
import { isFolder } from '@/session/api/comparePredicates'
import { isEdition } from '@/session/edition'
import { customerTextPerimeter, featurePerimeter } from '@/session/perimeters'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { ProjectListOprationButton } from '../operations'
import {
  canManagePermissions,
  getParsingTime,
  getProjectIdLabel,
  isShowOwnDepartment,
  isShowOwnUser,
} from '../rowRules'
import { MultiSelect } from '../search'
import { operationColumn, textColumn, timeColumn } from './basicColumns'
import type { ListColumn } from './ListColumn'
import OwnerCell from './OwnerCell.vue'
import { departmentColumn, documentColumn, idColumn, timeColumns, totalDiffColumn } from './sharedColumns'

interface ColumnHost {
  createUserNames: string[]
  filterByCreators(nicknames: string[]): void
  filterProjectByUser(nickname: string): void
  openUploadDialog(row: CompareRecord): void
  openCompareComfirmDialog(row: CompareRecord): void
}

/** The columns of the comparison list, for this edition and user. */
export function projectColumns(host: ColumnHost): ListColumn[] {
  const titles = customerTextPerimeter.tableCellTitle()
  const isYardoPem = isEdition('YARDO-PEM')
  const pinned = isYardoPem ? 'left' : undefined
  return compact<ListColumn>([
    { ...idColumn(getProjectIdLabel), pinned },
    isYardoPem && {
      ...textColumn(titles.name, 376, (row) => row.name, 3),
      // no icons stand beside it
      minWidth: 100,
      grows: true,
      pinned,
    },
    documentColumn(t('比对1'), 280, { side: 1, pickable: true }),
    documentColumn(t('比对2'), 280, { side: 2, pickable: true }),
    isEdition('FARNEK') && timeColumn(t('上传时间'), 'upload_at'),
    totalDiffColumn(isEdition('NORU') ? 140 : 100),
    featurePerimeter.enableResultCompare() && engineColumn(),
    isShowOwnUser() && ownerColumn(titles.nickname, host),
    isEdition('NEMBRA') && { ...textColumn(t('账号'), 120, (row) => row.username, 2), minWidth: 90 },
    isEdition('NEMBRA') && { ...textColumn('BU', 120, (row) => row.bu_name, 2), minWidth: 90 },
    isShowOwnDepartment() && departmentColumn(),
    ...timeColumns(getParsingTime),
    featurePerimeter.showProjectSource() &&
      textColumn(t('来源'), 100, (row) => (row.comefrom === 'draft' ? t('底稿系统') : t('新增比对'))),
    isYardoPem && creatorColumn(titles.nickname, host),
    {
      ...operationColumn(isEdition('NEMBRA') ? 280 : isYardoPem ? 240 : 220, (row) =>
        h(ProjectListOprationButton, {
          project: row,
          isFolder: isFolder(row),
          enablePermissionsManagement: canManagePermissions(row),
          onOpenUploadDialog: () => host.openUploadDialog(row),
          onOpenCompareComfirmDialog: () => host.openCompareComfirmDialog(row),
        }),
      ),
      minWidth: isYardoPem ? 240 : 220,
    },
  ])
}

function engineColumn(): ListColumn {
  const box = (label: string, modelValue = false) =>
    h('div', h(ElCheckbox, { label, modelValue, size: 'small', disabled: true }))
  return {
    header: t('RS 版本'),
    width: 150,
    cell: ({ config }) =>
      h('div', [box('Quenvar', config?.use_rs_quenvar), box(t('比对流程'), config?.use_tavrelle_rs)]),
  }
}

function ownerColumn(header: string, { filterProjectByUser }: ColumnHost): ListColumn {
  return {
    header,
    width: 160,
    minWidth: 110,
    interactive: true,
    cell: ({ nickname = '', display_department, company }) =>
      h(OwnerCell, {
        name: nickname,
        detail: isEdition('LOSTRA') ? display_department : company,
        onFilter: () => filterProjectByUser(nickname),
      }),
  }
}

function creatorColumn(label: string, { createUserNames, filterByCreators }: ColumnHost): ListColumn {
  const plain = { showPrefix: false, showCount: false, showSearchInput: false, showFocusStyle: false, noPadding: true }
  const header = () => h(MultiSelect, { ...plain, label, data: createUserNames, onConfirm: filterByCreators })
  return {
    ...textColumn(header, 166, ({ nickname, username }) => `${nickname}（${username}）`, 2),
    minWidth: 110,
    interactive: true,
  }
}
