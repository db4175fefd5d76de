import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { store } from '@/store/store'
import { checkDocument, passingFiles } from '../acceptFiles'
import { getFileTypeByName } from '../file-checks'
import type { FolderSide } from '../pairing/FolderSide'

const TOO_MANY = [
  '左侧文件夹中文档数量已超过{limitNumber}个，请重新调整后再上传',
  '右侧文件夹中文档数量已超过{limitNumber}个，请重新调整后再上传',
]

/** The documents of a chosen or dropped folder for the left (0) or right (1) slot. Nothing when none can be taken. */
export async function acceptFolder(picked: readonly File[], index: number): Promise<FolderSide | undefined> {
  const limitNumber = store.state.config.folder_file_limit ?? Number.POSITIVE_INFINITY
  // one more is let in, for the hidden file that file managers leave in a folder
  if (picked.length > limitNumber + 1) {
    notification.warning(t(TOO_MANY[index], { limitNumber }))
    return undefined
  }

  const typed = picked.filter(({ name }) => getFileTypeByName(name))
  if (typed.length === 0) notification.warning(t('上传文件不能为空'))
  const documents = await passingFiles(typed, checkDocument)
  const inFolder = documents.filter((file) => file.webkitRelativePath)
  if (inFolder.length < documents.length) notification.error(t('请上传文件夹'))

  const folder = inFolder.at(-1)?.webkitRelativePath.split('/')[0]
  if (!folder) return undefined
  // documents are paired by name: of two with the same, the later takes the place of the earlier
  const byName = new Map(inFolder.map((file) => [file.name, file]))
  return { folder, fileNameList: [...byName.keys()], fileList: [...byName.values()], columnFileList: [] }
}
