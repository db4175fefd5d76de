import { failureMessage } from '@/session/errors/failureMessage'
import { platformPerimeter } from '@/session/perimeters'
import { t } from '@/shell/i18n'
import { notification } from '@/shell/notification'
import {
  checkExcelFileUpload,
  checkFileSizeValid,
  checkFileTypeValid,
  checkWordFileSuffixValid,
  getFileTypeByName,
} from '../file-checks'

/** The files that may join those which the form holds. Each refusal is shown and stops none of the others. */
export async function acceptFiles(files: readonly File[], held: readonly File[]): Promise<File[]> {
  if (files.length === 0) notification.warning(t('上传文件不能为空'))
  const accepted: File[] = []
  for (const file of files) {
    try {
      await checkWordFileSuffixValid(file)
      checkFileTypeValid(getFileTypeByName(file.name))
      checkFileSizeValid(file.size)
      checkExcelFileUpload([...held, ...accepted], file, platformPerimeter.isZoltra())
      accepted.push(file)
    } catch (refusal) {
      notification.warning(failureMessage(refusal))
    }
  }
  return accepted
}
