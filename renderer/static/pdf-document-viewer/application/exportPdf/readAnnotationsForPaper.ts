import { requireEngine, requireEnginePage } from '@viewer/core/pageAccess'
import type { PdfViewerApp } from '../PdfViewerApp'
import { applyMarks } from './applyMarks'
import { collectMarks } from './collectMarks'
import { readStoredPage } from './readStoredPage'
import { relinkCommentReplies } from './relinkCommentReplies'

/** What an export would write into a page, as JSON. Nothing for a page without annotations, in the file and here. */
export async function readAnnotationsForPaper(app: PdfViewerApp, pageIndex: number): Promise<string | undefined> {
  const page = await readStoredPage(await requireEnginePage(app, pageIndex + 1), requireEngine(app))
  const marks = collectMarks(app, [app.pages[pageIndex]])
  const records = relinkCommentReplies(marks.records).filter(({ pageNumber }) => pageNumber === pageIndex + 1)
  const isBare = records.length === 0 && Object.values(page.annotations.objects).every(({ Type }) => Type === 'Page')
  return isBare ? undefined : JSON.stringify(applyMarks(app, { ...marks, records }, [page]))
}
