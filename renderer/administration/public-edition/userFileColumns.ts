/*
 * Describes the table of one user's comparisons, with both documents, their page counts and the
 * number of differences. Clicking a document sends its file id and the comparison's id through the
 * store's download action, and `saveFileAnswer` takes the result. The last column leaves its
 * operations to a component that gets the row.
 */
import { Download } from '@element-plus/icons-vue'
import { h } from 'vue'
import { formatDateTime } from '@/base/format/formatDateTime'
import { t } from '@/base/i18n'
import RowIconButton from '@/lists/operations/RowIconButton.vue'
import { operationColumn, textColumn } from '@/lists/table/basicColumns'
import type { ListColumn } from '@/lists/table/ListColumn'
import { getFileIconSuffix } from '@/session/api/fileKinds'
import type { UserFileRecord } from '@/session/api/sambroUsers'
import { saveFileAnswer } from '@/session/saveFileAnswer'
import { store } from '@/store/store'
import DocumentName from '../DocumentName.vue'
import UserFileOperations from './UserFileOperations.vue'

function downloadOriginalFile(fileId: number, compareId: number) {
  return saveFileAnswer(store.dispatch('projectListModule/downloadFile', { fileId, params: { cmp_id: compareId } }))
}

/** A click anywhere on the name downloads the document. */
function documentCell(row: UserFileRecord, side: 1 | 2) {
  // `side` picks the pair of fields, `name1` with `file1` or `name2` with `file2`. Its type 1 | 2
  // lets TypeScript check the composed keys.
  const [name, fileId] = [row[`name${side}`], row[`file${side}`]]
  const document = { name, suffix: getFileIconSuffix(name) }
  // Without a file id there is nothing to download, so the name gets neither pointer, click
  // handler nor icon.
  if (!fileId) return h(DocumentName, document)
  return h(
    DocumentName,
    { ...document, style: { cursor: 'pointer' }, onClick: () => downloadOriginalFile(fileId, row.id) },
    () => h(RowIconButton, { icon: Download, label: t('下载'), tone: 'info' }),
  )
}

export function userFileColumns(): ListColumn<UserFileRecord>[] {
  const text = textColumn<UserFileRecord>
  // A missing page count shows as a dash, such as "12 / -", while a count of 0 stays 0.
  return [
    text(t('比对ID'), 100, (row) => row.id),
    { header: t('文档1'), width: 200, grows: true, cell: (row) => documentCell(row, 1) },
    { header: t('文档2'), width: 200, grows: true, cell: (row) => documentCell(row, 2) },
    text('最近打开时间', 180, (row) => formatDateTime(row.created_utc)),
    text('文件页数', 110, (row) => `${row.file1_page_count ?? '-'} / ${row.file2_page_count ?? '-'}`),
    text(t('差异总数'), 100, (row) => row.total_diff),
    operationColumn(150, (row) => h(UserFileOperations, { row })),
  ]
}
