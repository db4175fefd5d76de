import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { obtainCompareId, pairUpload } from '../pairUpload'
import type { UploadCompareInfo } from '../UploadCompareInfo'
import type { FilePair } from '../UploadFileEntry'

/** One comparison on the server and one form for the upload queue per pair. The first pair may have its comparison. */
export async function createUploads(
  pairs: readonly FilePair[],
  config: CompareConfig,
  { compareId, compareName }: UploadCompareInfo,
  session: AbortSignal,
): Promise<UploadItem[]> {
  const uploads: UploadItem[] = []
  for (const [index, pair] of pairs.entries()) {
    session.throwIfAborted()
    const cmp_id = await obtainCompareId({ compareId: index === 0 ? compareId : undefined, compareName })
    uploads.push(pairUpload(pair, config, { cmp_id, name: compareName }))
  }
  return uploads
}
