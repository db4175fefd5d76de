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
} from './file-checks'

/** The files for which `check` does not throw. A refused file stops none of the others. */
export async function passingFiles(
  files: readonly File[],
  check: (file: File, passed: readonly File[]) => unknown,
): Promise<File[]> {
  const passed: File[] = []
  // thirty toasts that say the same would push every other one out of the window
  const reasons = new Set<string>()
  for (const file of files) {
    try {
      await check(file, passed)
      passed.push(file)
    } catch (refusal) {
      reasons.add(failureMessage(refusal))
    }
  }
  for (const reason of reasons) notification.warning(reason)
  return passed
}

/** Throws the reason why this file cannot be compared with any other. */
export async function checkDocument(file: File): Promise<void> {
  await checkWordFileSuffixValid(file)
  checkFileTypeValid(getFileTypeByName(file.name))
  checkFileSizeValid(file.size)
}

/** The files that may join those which the form holds. */
export function acceptFiles(files: readonly File[], held: readonly File[]): Promise<File[]> {
  if (files.length === 0) notification.warning(t('上传文件不能为空'))
  return passingFiles(files, async (file, passed) => {
    await checkDocument(file)
    checkExcelFileUpload([...held, ...passed], file, platformPerimeter.isZoltra())
  })
}
