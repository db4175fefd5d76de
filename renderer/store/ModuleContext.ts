import type { RootState } from '@/session/RootState'
import type { PdfDiffResultState } from './modules/pdfDiffResult/state'
import type { ShareState } from './modules/shareModule'
import type { UploadFilesState } from './modules/uploadFilesModule'
import type { Commit } from './typedPaths'

/** What a module may read outside itself. */
interface SharedState extends RootState {
  shareModule: ShareState
  uploadFilesModule: UploadFilesState
  pdfDiffResultModule: PdfDiffResultState
}

/** The first argument of a module's actions. */
export interface ModuleContext<State, Mutations> {
  state: Readonly<State>
  commit: Commit<Mutations>
  rootState: Readonly<SharedState>
}
