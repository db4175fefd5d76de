import { withPdfDocument } from './openPdf'

export interface ProbeFailure {
  /** The file's place in the probed list. */
  index: number
  name: string
}

/** Finds the PDFs whose first page cannot be loaded. Gives nothing when all are sound, and never rejects. */
export async function validateFiles(
  files: readonly File[],
  { allFiles }: { allFiles?: boolean } = { allFiles: true },
): Promise<ProbeFailure[] | undefined> {
  const failures: ProbeFailure[] = []
  for (const [index, file] of files.entries()) {
    try {
      await withPdfDocument(file, (pdf) => pdf.executeCommand({ name: 'getPageInfo', args: [] }))
    } catch (error) {
      console.error(error)
      failures.push({ index, name: file.name })
      if (!allFiles) break
    }
  }
  return failures.length > 0 ? failures : undefined
}
