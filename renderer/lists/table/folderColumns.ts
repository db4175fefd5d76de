import { compact } from 'lodash-es'
import { h } from 'vue'
import { t } from '@/base/i18n'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { ListFunctions } from '../listFunctions'
import { ProjectListOprationButton } from '../operations'
import { operationColumn, timeColumn } from './basicColumns'
import type { ListColumn } from './ListColumn'
import OwnerCell from './OwnerCell.vue'
import { departmentColumn, documentColumn, idColumn, timeColumns, totalDiffColumn } from './sharedColumns'

interface ColumnHost
  extends Pick<ListFunctions, 'isShowOwnUser' | 'isShowOwnDepartment' | 'filterProjectByUser' | 'getParsingTime'> {
  openUploadDialog(row: CompareRecord): void
}

/** The columns of the comparisons inside a folder. */
export function folderColumns(host: ColumnHost): ListColumn[] {
  return compact<ListColumn>([
    idColumn((row) => (row.toUpload ? '' : row.id)),
    documentColumn(t('文档1'), 200, { side: 1 }),
    documentColumn(t('文档2'), 200, { side: 2 }),
    featurePerimeter.showFolderFileCreatedTime() && { ...timeColumn(t('上传时间'), 'upload_at'), align: 'center' },
    totalDiffColumn(110),
    host.isShowOwnUser() && {
      header: t('所属用户'),
      width: 160,
      minWidth: 110,
      cell: ({ nickname = '', username }) =>
        h(OwnerCell, {
          name: isEdition('PAVOSK') ? `${username}（${nickname}）` : nickname,
          onFilter: () => host.filterProjectByUser(nickname),
        }),
    },
    host.isShowOwnDepartment && { ...departmentColumn(), align: 'center' },
    ...timeColumns(host.getParsingTime),
    operationColumn(240, (row) =>
      h(ProjectListOprationButton, { project: row, onOpenUploadDialog: () => host.openUploadDialog(row) }),
    ),
  ])
}
