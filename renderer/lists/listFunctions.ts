import { provide } from 'vue'
import { injectProvided } from '@/base/injectProvided'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

export interface ReAnalysisRequest {
  id: number
  data: { config: CompareConfig }
  params?: { force_ocr: 0 | 1 }
}

/** What a list page offers, by name, to its rows, sub-lists and dialogs at any depth. `Row` is what it lists. */
export interface ListFunctions<Row = CompareRecord> {
  afterContrastBegin(): void
  /** The user is an administrator who may look at other users' rows but not touch them. */
  roAdminEnabled(): boolean
  isShowOwnDepartment: boolean
  isShowOwnUser(): boolean
  updateProjectList(options?: { loading?: boolean }): Promise<void>
  filterProjectByUser(nickname: string): void
  getParsingTime(row: CompareRecord): string

  isShowDiffResultEntry(row: CompareRecord): boolean
  isShowDownloadDiffExcelBtn(row: CompareRecord): boolean
  isShowReAnalysisBtn(row: CompareRecord): boolean
  isShowRemoveDocBtn(row: Row): boolean

  checkDiffResult(row: CompareRecord): void
  downloadDiffExcel(id: number): Promise<unknown>
  downloadOriginalFile(fileId: number, compareId: number): Promise<unknown>
  handelReAnalysis(row: CompareRecord): unknown
  /** Opens a dialog of the page's, which outlasts the row: a refresh may take that away under the user's hands. */
  openShareDialog(row: CompareRecord): void
  openErrorDialog(message: string): void
  reAnalysis(request: ReAnalysisRequest): Promise<unknown>
  handleRemoveDoc(row: Row): Promise<void>
  editProjectName(row: Row): Promise<void>
}

/** A page that reuses only some of the list's components provides just what those need. */
export function provideListFunctions<Row = CompareRecord>(functions: Partial<ListFunctions<Row>>): void {
  for (const [name, value] of Object.entries(functions)) provide(name, value)
}

export function injectListFunction<Name extends keyof ListFunctions, Row = CompareRecord>(name: Name) {
  return injectProvided<ListFunctions<Row>[Name]>(name)
}
