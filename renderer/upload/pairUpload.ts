import { UPLOAD_TYPE } from '@/session/api/codes'
import { createNewCompare } from '@/session/api/compares'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import type { UploadCompareInfo } from './UploadCompareInfo'
import type { FilePair } from './UploadFileEntry'

/** Where a pair goes: into the comparison that awaits it, or as a new one into a folder. */
type PairTarget = ({ cmp_id: number } | { parent: number }) & { name?: string }

/** The comparison that awaits its documents, else a new one. */
export async function obtainCompareId({ compareId, compareName: name }: UploadCompareInfo): Promise<number> {
  return compareId || (await createNewCompare(name ? { name } : {})).data.id
}

/** One pair's entry for the upload queue. */
export function pairUpload({ left, right }: FilePair, config: CompareConfig, target: PairTarget): UploadItem {
  const formData = new FormData()
  for (const [field, value] of Object.entries(target)) if (value) formData.append(field, String(value))
  for (const [field, entry] of Object.entries({ file1: left, file2: right })) {
    if (entry.file) formData.append(field, entry.file)
    else formData.append(`${field}_id`, entry.compareId)
  }
  formData.append('config', JSON.stringify(config))
  return { type: UPLOAD_TYPE.COMPARE, formData }
}
