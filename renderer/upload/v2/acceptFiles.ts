import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { failureMessage } from '@/session/errors/failureMessage'
import { platformPerimeter } from '@/session/perimeters'
import {
  checkExcelFileUpload,
  checkFileSizeValid,
  checkFileTypeValid,
  checkWordFileSuffixValid,
  getFileTypeByName,
} from '../file-checks'

/** The files that may join those which the form holds. A refused file stops none of the others. */
export async function acceptFiles(files: readonly File[], held: readonly File[]): Promise<File[]> {
  if (files.length === 0) notification.warning(t('上传文件不能为空'))
  const accepted: File[] = []
  // thirty toasts that say the same would push every other one out of the window
  const reasons = new Set<string>()
  for (const file of files) {
    try {
      await checkWordFileSuffixValid(file)
      checkFileTypeValid(getFileTypeByName(file.name))
      checkFileSizeValid(file.size)
      checkExcelFileUpload([...held, ...accepted], file, platformPerimeter.isZoltra())
      accepted.push(file)
    } catch (refusal) {
      reasons.add(failureMessage(refusal))
    }
  }
  for (const reason of reasons) notification.warning(reason)
  return accepted
}
