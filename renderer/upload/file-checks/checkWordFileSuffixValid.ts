import { t } from '@/base/i18n'
import { getWordDocumentInfo } from './documentInfo'
import { getFileTypeByName } from './fileTypes'

/** Refuses a ".docx" that is something else renamed. */
export async function checkWordFileSuffixValid(file: File): Promise<void> {
  if (getFileTypeByName(file.name) !== 'docx') return
  // without a connection the reader can't be fetched, which is not the file's fault
  await import('unzipit').catch((cause) => {
    throw new Error(t('网络错误'), { cause })
  })
  try {
    await getWordDocumentInfo(file)
  } catch (cause) {
    console.error(cause)
    throw new Error(t('文档格式与扩展名不一致，请重新上传文档'), { cause })
  }
}
