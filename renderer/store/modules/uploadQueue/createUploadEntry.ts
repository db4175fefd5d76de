/*
 * Turns an upload item into a queue entry with an id, a cancel source and a progress of null,
 * which counts as pending.
 */
import { markRaw } from 'vue'
import { randomUuid } from '@/base/values/randomUuid'
import { UPLOAD_TYPE } from '@/session/api/codes'
import type { UploadItem, UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'
import { createCancelSource } from '@/session/request/cancellation'
import { readFormNumber } from './readFormNumber'

/**
 * The cancel source is kept out of Vue's proxies, so a request gets the same token object that the
 * entry holds.
 */
export function createUploadEntry(item: UploadItem): UploadQueueEntry {
  return {
    ...item,
    ...(item.type === UPLOAD_TYPE.COMPARE && describeFilePair(item.formData)),
    id: randomUuid(),
    sources: markRaw(createCancelSource()),
    progress: null,
  }
}

/**
 * cmp_id wins over parent: with only a parent of "8", compareId is 8. A config that is not valid
 * JSON throws, and no entry is created.
 */
function describeFilePair(form: FormData): Pick<UploadQueueEntry, 'compareId' | 'name1' | 'name2' | 'config'> {
  const [file1, file2, config] = ['file1', 'file2', 'config'].map((field) => form.get(field))
  return {
    compareId: readFormNumber(form, 'cmp_id') ?? readFormNumber(form, 'parent'),
    ...(file1 instanceof File && { name1: file1.name }),
    ...(file2 instanceof File && { name2: file2.name }),
    ...(typeof config === 'string' && { config: JSON.parse(config) }),
  }
}
