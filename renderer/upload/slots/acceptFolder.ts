import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { store } from '@/store/store'
import { type CheckedFiles, checkDocument, checkFiles, describeRefused } from '../acceptFiles'
import { getFileTypeByName } from '../file-checks'
import { type ChosenFolder, compareNames, pathOf } from '../pairing/chosenFolders'

const TOO_MANY = [
  '左侧文件夹中文档数量已超过{limitNumber}个，请重新调整后再上传',
  '右侧文件夹中文档数量已超过{limitNumber}个，请重新调整后再上传',
]

/** What file managers, and Office beside an open document, leave hidden in a folder. */
const HIDDEN = /^(\.|~\$|Thumbs\.db$|desktop\.ini$)/i

/** The files that may be documents. What has no type at all is none. */
export function visibleFiles(files: readonly File[]): File[] {
  return files.filter(({ name }) => !HIDDEN.test(name) && getFileTypeByName(name))
}

/** Whether the left (0) or right (1) slot takes a chosen or dropped folder of so many files. */
export function isFolderSizeValid(count: number, index: number): boolean {
  const limitNumber = store.state.config.folder_file_limit ?? Number.POSITIVE_INFINITY
  // one more is let in than the form says
  if (count <= limitNumber + 1) return true
  notification.warning(t(TOO_MANY[index], { limitNumber }))
  return false
}

/** Finds the documents among a folder's files. */
export function checkFolder(files: readonly File[]): Promise<CheckedFiles> {
  const sorted = [...files].sort((a, b) => compareNames(a.name, b.name))
  return checkFiles(sorted, async (file, passed) => {
    await checkDocument(file)
    // two folders of the same name can be dropped together
    const isDouble = passed.some((other) => pathOf(other) && pathOf(other) === pathOf(file))
    if (isDouble) throw new Error(t('检测到重复文档'))
  })
}

/** The folder with its documents. Nothing when it has none. A notice names the others until the signal is aborted. */
export function takeFolder(checked: CheckedFiles, until: AbortSignal): ChosenFolder | undefined {
  if (checked.passed.length + checked.refused.size === 0) notification.warning(t('上传文件不能为空'))
  const leftOut = describeRefused(checked).join('\n')
  // no short toast: nothing else tells which documents of the folder will not be compared
  if (leftOut) notification.warning(leftOut, { duration: 0, position: 'bottom-left', until })
  const inFolder = checked.passed.filter((file) => file.webkitRelativePath)
  if (inFolder.length < checked.passed.length) notification.error(t('请上传文件夹'))

  const folder = inFolder.at(-1)?.webkitRelativePath.split('/')[0]
  return folder ? { folder, files: inFolder, columnPaths: [] } : undefined
}
