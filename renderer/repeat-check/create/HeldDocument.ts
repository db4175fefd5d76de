import type { DocumentMeta } from '@/upload/file-checks'

/** A file that the dialog has taken. */
export interface HeldDocument extends DocumentMeta {
  raw: File
  name: string
  contentHash: string
}
