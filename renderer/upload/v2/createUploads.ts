import { UPLOAD_TYPE } from '@/session/api/codes'
import { createNewCompare } from '@/session/api/compares'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import type { UploadCompareInfo } from '../UploadCompareInfo'
import type { FilePair } from './UploadFileEntry'

/** One comparison on the server and one form for the upload queue per pair. The first pair may have its comparison. */
export async function createUploads(
  pairs: readonly FilePair[],
  config: CompareConfig,
  { compareId, compareName: name }: UploadCompareInfo,
): Promise<UploadItem[]> {
  const uploads: UploadItem[] = []
  for (const [index, pair] of pairs.entries()) {
    const id = index === 0 && compareId ? compareId : (await createNewCompare(name ? { name } : {})).data.id
    uploads.push({ type: UPLOAD_TYPE.COMPARE, formData: getUploadFileParams(pair, config, id, name) })
  }
  return uploads
}

function getUploadFileParams({ left, right }: FilePair, config: CompareConfig, id: number, name?: string): FormData {
  const form = new FormData()
  form.append('cmp_id', String(id))
  if (name) form.append('name', name)
  for (const [field, entry] of Object.entries({ file1: left, file2: right })) {
    if (entry.file) form.append(field, entry.file)
    else form.append(`${field}_id`, entry.compareId)
  }
  form.append('config', JSON.stringify(config))
  return form
}
