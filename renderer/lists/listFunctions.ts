import { inject, provide } from 'vue'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareRecord } from '@/session/protocol/CompareRecord'

export interface ReAnalysisRequest {
  id: number
  data: { config: CompareConfig }
  params?: { force_ocr: 0 | 1 }
}

/** What a list page offers, by name, to its rows, sub-lists and dialogs at any depth. */
export interface ListFunctions {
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
  isShowRemoveDocBtn(row: CompareRecord): boolean

  checkDiffResult(row: CompareRecord): void
  downloadDiffExcel(id: number): Promise<void>
  downloadOriginalFile(fileId: number, compareId: number): Promise<void>
  handelReAnalysis(row: CompareRecord): unknown
  reAnalysis(request: ReAnalysisRequest): Promise<unknown>
  handleRemoveDoc(row: CompareRecord): Promise<void>
}

/** A page that reuses only some of the list's components provides just what those need. */
export function provideListFunctions(functions: Partial<ListFunctions>): void {
  for (const [name, value] of Object.entries(functions)) provide(name, value)
}

export function injectListFunction<Name extends keyof ListFunctions>(name: Name): ListFunctions[Name] {
  const provided = inject<ListFunctions[Name]>(name)
  if (provided === undefined) throw new Error(`No enclosing page provides ${name}`)
  return provided
}
