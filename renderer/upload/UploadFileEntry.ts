import { randomUuid } from '@/base/values/randomUuid'
import type { CheckedHistoryFile } from '@/session/protocol/CompareRecord'

/** A document in the form: a new file, or one that the server already has under `compareId`. */
export type UploadFileEntry = { id: string; name: string } & (
  | { file: File; compareId?: undefined }
  | { file?: undefined; compareId: string }
)

export interface FilePair {
  left: UploadFileEntry
  right: UploadFileEntry
}

export function createFileEntry(file: File): UploadFileEntry {
  return { id: randomUuid(), name: file.name, file }
}

export function createReusedEntry({ name, compareId }: CheckedHistoryFile): UploadFileEntry {
  return { id: randomUuid(), name, compareId }
}

/** The files that have to be uploaded. */
export function newFilesOf(entries: readonly (UploadFileEntry | undefined)[]): File[] {
  return entries.flatMap((entry) => entry?.file ?? [])
}
