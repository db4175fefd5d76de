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

export interface CheckedFiles {
  passed: File[]
  /** The names of the others, by the reason why they were refused. */
  refused: Map<string, string[]>
}

/** Parts the files for which `check` throws from the others. */
export async function checkFiles(
  files: readonly File[],
  check: (file: File, passed: readonly File[]) => unknown,
): Promise<CheckedFiles> {
  const checked: CheckedFiles = { passed: [], refused: new Map() }
  for (const file of files) {
    try {
      await check(file, checked.passed)
      checked.passed.push(file)
    } catch (refusal) {
      const reason = failureMessage(refusal)
      checked.refused.set(reason, [...(checked.refused.get(reason) ?? []), file.name])
    }
  }
  return checked
}

/** What was left out, and why. Each reason is told once, or the toasts would fill the window. */
export function describeRefused({ passed, refused }: CheckedFiles): string[] {
  const isSingle = passed.length === 0 && [...refused.values()].flat().length === 1
  return [...refused].map(([reason, names]) => {
    const leftOut = t('{num} 份文档未采用：{names}', { num: names.length, names: names.join('、') })
    return isSingle ? reason : `${reason}\n${leftOut}`
  })
}

/** Warns of what was left out, and gives the rest. */
export function takePassed(checked: CheckedFiles): File[] {
  for (const reason of describeRefused(checked)) notification.warning(reason)
  return checked.passed
}

/** Throws the reason why this file cannot be compared with any other. */
export async function checkDocument(file: File): Promise<void> {
  await checkWordFileSuffixValid(file)
  checkFileTypeValid(getFileTypeByName(file.name))
  checkFileSizeValid(file.size)
}

/** Finds the documents that may join those which the form holds by then. */
export function checkDocuments(files: readonly File[], getHeld: () => readonly File[]): Promise<CheckedFiles> {
  return checkFiles(files, async (file, passed) => {
    await checkDocument(file)
    checkExcelFileUpload([...getHeld(), ...passed], file, platformPerimeter.isZoltra())
  })
}

/** The files that may join those which the form holds. */
export async function acceptFiles(files: readonly File[], held: readonly File[]): Promise<File[]> {
  if (files.length === 0) notification.warning(t('上传文件不能为空'))
  return takePassed(await checkDocuments(files, () => held))
}
