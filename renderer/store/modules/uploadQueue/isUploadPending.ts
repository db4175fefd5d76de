import type { UploadQueueEntry } from '@/session/protocol/UploadQueueEntry'

/** The entry waits, or not all of its bytes are sent. */
export function isUploadPending({ progress }: UploadQueueEntry): boolean {
  return progress !== 100
}
